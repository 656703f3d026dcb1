/* Sends boards from the page to the shell as differences, so that the cost of saving depends on the size of the edit
   and not on that of the board. Messages must arrive in the order in which they were sent. */

import { isRecord } from "../values/is-record";
import type { DesignNode } from "./types";
import { arrayOrEmpty } from "./values";

/**
 * A node, expressed as its difference from the node with the same id in the base tree. In `children`, a number stands
 * for that node's unchanged child at this index. A whole tree is a valid delta.
 */
export interface TreeDelta extends Omit<DesignNode, "children"> {
  readonly children?: readonly (TreeDelta | number)[];
}

export interface BoardRevision {
  /** The id under which the receiver stores the resulting tree. */
  readonly id: string;
  /** The revision from which the delta starts; undefined for a whole tree. */
  readonly base?: string;
}

type Send = (boardId: string, delta: TreeDelta, revision: BoardRevision) => Promise<unknown>;

/**
 * Returns a function that sends a board. The first time and after a failure, it sends the whole tree, and otherwise a
 * delta.
 */
export function createBoardSender(send: Send): (boardId: string, tree: DesignNode) => Promise<void> {
  const sent = new Map<string, { readonly revision: string; readonly tree: DesignNode }>();
  return async (boardId, tree) => {
    const base = sent.get(boardId);
    const revision = crypto.randomUUID();
    sent.set(boardId, { revision, tree });
    try {
      await send(boardId, createDelta(tree, base?.tree), { id: revision, base: base?.revision });
    } catch (error) {
      sent.delete(boardId);
      throw error;
    }
  };
}

/**
 * Returns a function that rebuilds trees from the messages of `createBoardSender`. The caller must validate the trees.
 */
export function createBoardReceiver(): (boardId: unknown, delta: unknown, revision: unknown) => unknown {
  const received = new Map<unknown, { readonly revision: unknown; readonly tree: unknown }>();
  return (boardId, delta, revision) => {
    if (!isRecord(revision)) return delta;
    const base = received.get(boardId);
    const isWhole = revision.base === undefined;
    if (!isWhole && revision.base !== base?.revision) throw new Error("An earlier change to that artboard is missing");
    const tree = isWhole ? delta : applyDelta(delta, base?.tree);
    received.set(boardId, { revision: revision.id, tree });
    return tree;
  };
}

function createDelta(node: DesignNode, base: DesignNode | undefined): TreeDelta {
  const known = base?.children;
  if (!node.children || !known) return node;
  const indexes = new Map(known.map(({ id }, index) => [id, index]));
  const children = node.children.map((child) => {
    const index = indexes.get(child.id) ?? -1;
    return known[index] === child ? index : createDelta(child, known[index]);
  });
  return { ...node, children };
}

function applyDelta(delta: unknown, base: unknown): unknown {
  if (!isRecord(delta) || !Array.isArray(delta.children) || !isRecord(base)) return delta;
  const known = arrayOrEmpty(base.children);
  const byId = new Map(known.map((child) => [idOf(child), child]));
  const children = delta.children.map((child) =>
    typeof child === "number" ? known[child] : applyDelta(child, byId.get(idOf(child))),
  );
  return { ...delta, children };
}

function idOf(node: unknown): unknown {
  return isRecord(node) ? node.id : undefined;
}
