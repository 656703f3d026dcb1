import { normalizeArtboard } from "@shared/design/artboard";
import { htmlToNodes } from "@shared/design/html/reader";
import { nodeToHtml } from "@shared/design/html/writer";
import type { DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { componentIndex } from "../model/components/component-graph";
import { followMovedMains } from "../model/components/move-main";
import { withTree } from "../model/document/snapshot";
import { cloneWithFreshIds, collectIds, findParent, insertNode } from "../model/layer-tree";
import { boardTree, currentPage, type DesignSession, selectedLayers, selectedTree } from "../model/session";
import { commitUnlessSelfNested } from "./commit";
import { deleteSelection } from "./edit-layers";
import { select, showHint } from "./editor";

const MAX_PASTED_TEXT = 5_000;

/** Copies the selected layers, or the selected board's root, as HTML. Resolves to whether it did. */
export async function copySelection(session: DesignSession): Promise<boolean> {
  const tree = selectedTree(session);
  if (!tree) return false;
  const layers = selectedLayers(session)?.layers ?? [tree];
  session.editor.set({ clipboard: layers, clipboardBoard: session.editor.get().selection?.board ?? null });
  return copyText(session, layersToHtml(layers));
}

/** Resolves to whether the text is on the system clipboard; a failure shows as a notice. */
export async function copyText(session: DesignSession, text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    showHint(session, "Couldn't copy");
    return false;
  }
}

export async function cutSelection(session: DesignSession): Promise<void> {
  const { selection } = session.editor.get();
  if (await copySelection(session)) deleteSelection(session, selection);
}

/** Pastes into the selected board, or else into the first board of the page. */
export async function pasteClipboard(session: DesignSession): Promise<void> {
  const text = await navigator.clipboard
    .readText()
    .catch(ignored("layers that were copied here can still be pasted", ""));
  const { selection, clipboard, clipboardBoard } = session.editor.get();
  const board = selection?.board ?? currentPage(session)?.artboards[0]?.id;
  const tree = boardTree(session, board);
  if (!board || !tree) return;

  const taken = collectIds(tree);
  const source = layersToPaste(text, clipboard);
  const layers = source.map((layer) => withFreeIds(layer, taken));
  if (layers.length === 0) return;
  const { parentId, index } = pastePlace(tree, selectedLayers(session)?.layers ?? [], clipboard ?? []);
  commitUnlessSelfNested(session, board, (snapshot) => {
    const next = withTree(snapshot, board, insertNode(tree, parentId, index, ...layers));
    if (source !== clipboard || !clipboardBoard) return next;
    const from = { board: clipboardBoard, layers: source };
    return { ...next, artboards: followMovedMains(next.artboards, from, { board, layers }) };
  });
  select(session, { board, nodes: layers.map(({ id }) => id) });
}

/** A main that was cut keeps its ids, because its instances and their overrides name them. */
function withFreeIds(layer: DesignNode, taken: Set<string>): DesignNode {
  const ids = [...collectIds(layer)];
  if (componentIndex(layer).mains.length === 0 || ids.some((id) => taken.has(id)))
    return cloneWithFreshIds(layer, taken);
  for (const id of ids) taken.add(id);
  return layer;
}

function layersToHtml(layers: readonly DesignNode[]): string {
  return layers.map((layer) => nodeToHtml(layer)).join("\n");
}

function layersToPaste(clipboardText: string, copied: readonly DesignNode[] | null): readonly DesignNode[] {
  const text = clipboardText.replaceAll("\r\n", "\n").trim(); // Windows changes the line endings
  if (copied && (text === "" || text === layersToHtml(copied).trim())) return copied;
  if (hasHtmlTag(text)) return normalizeArtboard({ children: htmlToNodes(text) }).children ?? [];
  if (text === "") return [];
  const style = { "font-size": "16px" };
  return [{ id: "text", type: "text", name: "Text", style, text: text.slice(0, MAX_PASTED_TEXT) }];
}

/** Two searches, because one pattern takes quadratic time on a long text of unclosed tags. */
function hasHtmlTag(text: string): boolean {
  const start = text.search(/<[a-z]/i);
  return start >= 0 && text.includes(">", start);
}

/** Into the one selected frame, or after the one selected layer if that is no frame or was itself copied. */
function pastePlace(
  tree: DesignNode,
  selected: readonly DesignNode[],
  copied: readonly DesignNode[],
): { readonly parentId: string; readonly index: number } {
  const atEndOf = (frame: DesignNode) => ({ parentId: frame.id, index: frame.children?.length ?? 0 });
  const [layer] = selected;
  if (!layer || selected.length > 1) return atEndOf(tree);
  if (layer.type === "frame" && !copied.some(({ id }) => id === layer.id)) return atEndOf(layer);
  const location = findParent(tree, layer.id);
  return location ? { parentId: location.parent.id, index: location.index + 1 } : atEndOf(tree);
}
