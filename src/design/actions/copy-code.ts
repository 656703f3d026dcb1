/* Copies the selection as source code. The code writers are large, so they are loaded on first use. */
import { allArtboards } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { boxInParent } from "../canvas/measure";
import { CODE_FORMATS, type CodeFormat } from "../export/code-formats";
import type { ExportOptions } from "../export/export-source";
import { resolveComponentRef } from "../model/components/component-graph";
import { descendantsOf } from "../model/layer-tree";
import { outermostLayers } from "../model/picking";
import { boardEntry, boardTree, type DesignSession, selectedBoard, selectedLayers } from "../model/session";
import { copyText } from "./clipboard";
import { showHint } from "./editor";

export interface CodeSource {
  readonly nodes: readonly DesignNode[];
  readonly options: ExportOptions;
}

export function codeFormatLabel(format: CodeFormat): string {
  return CODE_FORMATS.find(({ id }) => id === format)?.label ?? "code";
}

/** Returns what the code writers need to write a whole board; undefined if the board has no layers. */
export function boardCodeSource(session: DesignSession, boardId: string | undefined): CodeSource | undefined {
  const tree = boardTree(session, boardId);
  const snapshot = session.document.get().snapshot;
  if (!tree || !snapshot) return undefined;
  const { name, mode, width, height } = { name: tree.name, mode: undefined, ...boardEntry(session, boardId) };
  const board = width !== undefined && height !== undefined ? { width, height } : undefined;
  const findMainComponent = (ref: string) => resolveComponentRef(snapshot.artboards, ref);
  const boxOf = (layerId: string) => (boardId === undefined ? null : boxInParent(boardId, layerId));
  const boards = allArtboards(snapshot.manifest).flatMap(({ id }) => snapshot.artboards.get(id) ?? []);
  return {
    nodes: [tree],
    options: { name, mode, board, boxOf, tokens: snapshot.tokens, mains: findMainComponent, boards },
  };
}

/**
 * Copies the selected layers, or else the selected board, as source code. Never rejects: a failure is shown as a
 * notice.
 */
export async function copyAsCode(session: DesignSession, format: CodeFormat): Promise<void> {
  const board = selectedBoard(session);
  const whole = boardCodeSource(session, board?.id);
  if (!whole) return;
  const selected = selectedLayers(session);
  try {
    const [{ exportCode }, { inheritedTextStyle }] = await Promise.all([
      import("../export/export-code"),
      import("../export/inherited-style"),
    ]);
    // Keep the order of the tree. In the order of selection, a background could cover the text in front of it.
    const inTreeOrder = (tree: DesignNode, ids: readonly string[]) => {
      const layers = outermostLayers(tree, ids);
      return [tree, ...descendantsOf(tree)].filter((layer) => layers.includes(layer));
    };
    const code = selected
      ? exportCode(format, inTreeOrder(selected.tree, selected.ids), {
          ...whole.options,
          board: undefined,
          name: selected.layers.length === 1 ? (selected.layers[0]?.name ?? "") : whole.options.name,
          inherit: inheritedTextStyle(selected.tree, selected.ids[0] ?? "", whole.options.tokens),
        })
      : exportCode(format, whole.nodes, whole.options);
    const what = session.editor.get().selection?.boards ? `Copied only ${whole.options.name}` : "Copied";
    if (await copyText(session, code)) showHint(session, `${what} as ${codeFormatLabel(format)}`);
  } catch (error) {
    console.warn("[design] code export failed:", error);
    showHint(session, "Couldn't copy");
  }
}

/** Opens the dialog that previews and copies the selected board in every code format. */
export function openCopyDialog({ editor }: DesignSession): void {
  editor.set({ codeBoard: editor.get().selection?.board ?? null });
}
