import type { DesignNode } from "@shared/design/types";
import { pxText } from "../css-values";
import type { Point } from "../geometry";
import { findNode, findParent } from "../layer-tree";
import { type StylePatch, setStyleEntries } from "../style-patch";
import { isAbsolute } from "./frame-kinds";

export interface AbsolutePositionPatch {
  readonly node: StylePatch;
  /** Commit it first. */
  readonly parent: { readonly id: string; readonly patch: StylePatch } | null;
}

/** Takes a layer out of its parent's flow at a point in the parent, or puts it back. */
export function absolutePositionPatch(tree: DesignNode, id: string, at: Point, isOn: boolean): AbsolutePositionPatch {
  if (!isOn) {
    const node = findNode(tree, id);
    return { node: node ? intoFlowPatch(node) : {}, parent: null };
  }
  const parent = findParent(tree, id)?.parent;
  return {
    node: { position: "absolute", left: pxText(at.x), top: pxText(at.y), right: null, bottom: null },
    parent:
      parent && parent !== tree && !isPositioned(parent) ? { id: parent.id, patch: { position: "relative" } } : null,
  };
}

export function intoFlow(node: DesignNode): DesignNode {
  return { ...node, style: setStyleEntries(node.style, intoFlowPatch(node)) };
}

function intoFlowPatch(node: DesignNode): StylePatch {
  return {
    // Without a position, the frame's absolute descendants would jump to the corner of an outer frame.
    position: isPositioned(node) && holdsAbsoluteLayers(node) ? "relative" : null,
    left: null,
    top: null,
    right: null,
    bottom: null,
    ...(node.style.translate?.includes("-50%") ? { translate: null } : {}),
  };
}

function isPositioned({ style }: DesignNode): boolean {
  return /^(absolute|relative|fixed|sticky)$/.test(style.position ?? "");
}

/** Whether giving the frame a position, or taking it away, changes where any descendant's offsets count from. */
export function holdsAbsoluteLayers({ children = [] }: DesignNode): boolean {
  return children.some((child) => isAbsolute(child) || (!isPositioned(child) && holdsAbsoluteLayers(child)));
}
