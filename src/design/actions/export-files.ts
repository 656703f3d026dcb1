/* Exports the selection as files. The file writers are large, so they are loaded on first use. */
import type { PictureExport } from "@shared/bridge/design";
import type { DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { showError, showNotice } from "@/lib/notices/notices";
import { findLayerElement, outerSizeOf } from "../canvas/measure";
import type { Size } from "../model/geometry";
import { type DesignSession, selectedBoard, selectedLayers, selectedTree } from "../model/session";
import { createStore } from "../model/store";
import { missingPicturesText } from "./missing-pictures";

export interface PictureSettings {
  readonly format: PictureExport["format"];
  readonly scale: number;
}

/**
 * Saves the selected layer, or else the selected board, as a file that the user chooses. Never rejects: a failure is
 * shown as a notice.
 */
export async function exportPicture(session: DesignSession, { format, scale }: PictureSettings): Promise<void> {
  const { bridge, folder, document } = session;
  const [board, tree, layers = []] = [selectedBoard(session), selectedTree(session), selectedLayers(session)?.layers];
  const tokens = document.get().snapshot?.tokens ?? "";
  if (!bridge.exportDesign || !board || !tree) return;
  const layer = layers.length === 1 && layers[0] !== tree ? layers[0] : undefined;
  const { name } = layer ?? board;
  try {
    const [{ boardHtml, layerHtml }, { withEmbeddedFonts }] = await Promise.all([
      import("../export/page-html"),
      import("../export/embedded-fonts"),
    ]);
    const measured = layer && measureForExport(board.id, layer.id);
    if (layer && !measured) throw new Error("That layer has no size to export");
    const html =
      layer && measured ? layerHtml({ board, tree, layer, ...measured }, tokens) : boardHtml(board, tree, tokens);
    const vector = format === "svg" ? await createVectorPicture(board.id, layer ?? tree, !layer) : undefined;
    const { width, height } = vector ?? measured?.size ?? board;
    const saved = await bridge.exportDesign({
      ...{ folder, name, width, height, format, scale },
      html: await withEmbeddedFonts(html),
      ...(vector && { svg: await withEmbeddedFonts(vector.svg) }),
    });
    if (saved) showNotice({ text: `Exported ${name} as ${format.toUpperCase()}${missingPicturesText(saved.missing)}` });
  } catch (error) {
    showError(bridgeErrorText(error), { title: `${name} was not exported` });
  }
}

async function createVectorPicture(boardId: string, layer: DesignNode, isBoard: boolean) {
  const { selectionToSvg } = await import("../export/svg/selection-to-svg");
  return selectionToSvg(boardId, layer, isBoard);
}

/**
 * Measures a layer for export; undefined if it has no size. The size is rounded up to whole pixels, because a text may
 * wrap if its last fraction of a pixel is missing.
 */
function measureForExport(board: string, id: string): { readonly size: Size; readonly display: string } | undefined {
  const element = findLayerElement(board, id);
  if (!element) return undefined;
  const { width, height } = outerSizeOf(element);
  if (width <= 0 || height <= 0) return undefined;
  return { size: { width: Math.ceil(width), height: Math.ceil(height) }, display: getComputedStyle(element).display };
}

interface Recording {
  /** The progress from 0 to 1; null while nothing is being recorded. */
  readonly progress: number | null;
  readonly isCancelled: boolean;
}

const NO_RECORDING: Recording = { progress: null, isCancelled: false };

/** The recording in progress. It is shared by all designs, because the shell makes one recording at a time. */
export const recording = createStore(NO_RECORDING);

export function cancelRecording({ bridge }: DesignSession): void {
  recording.set({ isCancelled: true });
  bridge.cancelVideo?.().catch(ignored("the call that started the recording reports the error"));
}

/**
 * Records the selected board with its animations, and saves the video as a file that the user chooses. Never rejects: a
 * failure is shown as a notice.
 */
export async function exportVideo(session: DesignSession, seconds: number): Promise<void> {
  const { bridge, folder, document } = session;
  const [board, tree] = [selectedBoard(session), selectedTree(session)];
  const tokens = document.get().snapshot?.tokens ?? "";
  if (!bridge.exportVideo || !board || !tree || recording.get().progress !== null) return;
  const { name, width, height } = board;
  recording.set({ progress: 0 });
  const unsubscribe = bridge.onVideoProgress?.((progress) => recording.set({ progress }));
  try {
    const [{ boardToStandaloneHtml: playingBoardHtml }, { withEmbeddedFonts }] = await Promise.all([
      import("../export/page-html"),
      import("../export/embedded-fonts"),
    ]);
    const html = await withEmbeddedFonts(playingBoardHtml(board, tree, tokens));
    const isCancelled = () => recording.get().isCancelled;
    const request = { folder, name, html, width, height, seconds };
    const saved = isCancelled() ? null : await confirmPageCloseDuring(bridge.exportVideo(request));
    if (saved) showNotice({ text: `Exported ${name} as a WebM video${missingPicturesText(saved.missing)}` });
    else if (isCancelled()) showNotice({ text: "Video cancelled, nothing saved" });
  } catch (error) {
    showError(bridgeErrorText(error), { title: `The video of ${name} was not saved` });
  } finally {
    recording.set(NO_RECORDING);
    unsubscribe?.();
  }
}
