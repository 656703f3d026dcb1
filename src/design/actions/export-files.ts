/* Exports of the selection as files. The writers are large, so they load on first use. */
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
import { withoutPictures } from "./missing-pictures";

export interface PictureSettings {
  readonly format: PictureExport["format"];
  readonly scale: number;
}

/** Saves the one selected layer, or else the selected board, where the user chooses. Never rejects. */
export async function exportPicture(session: DesignSession, { format, scale }: PictureSettings): Promise<void> {
  const { bridge, folder, document } = session;
  const [board, tree, layers = []] = [selectedBoard(session), selectedTree(session), selectedLayers(session)?.layers];
  const tokens = document.get().snapshot?.tokens ?? "";
  if (!bridge.exportDesign || !board || !tree) return;
  const layer = layers.length === 1 && layers[0] !== tree ? layers[0] : undefined;
  const { name } = layer ?? board;
  try {
    const { boardHtml, layerHtml } = await import("../export/page-html");
    const measured = layer && measureForExport(board.id, layer.id);
    if (layer && !measured) throw new Error("That layer has no size to export");
    const html =
      layer && measured ? layerHtml({ board, tree, layer, ...measured }, tokens) : boardHtml(board, tree, tokens);
    const vector = format === "svg" ? await vectorPicture(board.id, layer ?? tree, !layer) : undefined;
    const { width, height } = vector ?? measured?.size ?? board;
    const request = { folder, name, html, width, height, format, scale, ...(vector && { svg: vector.svg }) };
    const saved = await bridge.exportDesign(request);
    if (saved) showNotice({ text: `Exported ${name} as ${format.toUpperCase()}${withoutPictures(saved.missing)}` });
  } catch (error) {
    showError(bridgeErrorText(error), { title: `${name} was not exported` });
  }
}

async function vectorPicture(boardId: string, layer: DesignNode, isBoard: boolean) {
  const { selectionToSvg } = await import("../export/svg/selection-to-svg");
  return selectionToSvg(boardId, layer, isBoard);
}

/** Undefined for a layer without a size. Whole pixels, with room for the last part of one: else a text may wrap. */
function measureForExport(board: string, id: string): { readonly size: Size; readonly display: string } | undefined {
  const element = findLayerElement(board, id);
  if (!element) return undefined;
  const { width, height } = outerSizeOf(element);
  if (width <= 0 || height <= 0) return undefined;
  return { size: { width: Math.ceil(width), height: Math.ceil(height) }, display: getComputedStyle(element).display };
}

interface Recording {
  /** From 0 to 1; null while nothing is recorded. */
  readonly progress: number | null;
  readonly isCancelled: boolean;
}

const NO_RECORDING: Recording = { progress: null, isCancelled: false };

/** The recording in progress, whichever design is open. The shell makes one at a time. */
export const recording = createStore(NO_RECORDING);

export function cancelRecording({ bridge }: DesignSession): void {
  recording.set({ isCancelled: true });
  bridge.cancelVideo?.().catch(ignored("the recording's own call then fails too, and that error shows"));
}

/** Records the selected board as it plays, and saves it where the user chooses. Never rejects. */
export async function exportVideo(session: DesignSession, seconds: number): Promise<void> {
  const { bridge, folder, document } = session;
  const [board, tree] = [selectedBoard(session), selectedTree(session)];
  const tokens = document.get().snapshot?.tokens ?? "";
  if (!bridge.exportVideo || !board || !tree || recording.get().progress !== null) return;
  const { name, width, height } = board;
  recording.set({ progress: 0 });
  const unsubscribe = bridge.onVideoProgress?.((progress) => recording.set({ progress }));
  try {
    const { playingBoardHtml } = await import("../export/page-html");
    const html = playingBoardHtml(board, tree, tokens);
    const isCancelled = () => recording.get().isCancelled;
    const request = { folder, name, html, width, height, seconds };
    const saved = isCancelled() ? null : await confirmPageCloseDuring(bridge.exportVideo(request));
    if (saved) showNotice({ text: `Exported ${name} as a WebM video${withoutPictures(saved.missing)}` });
    else if (isCancelled()) showNotice({ text: "Video cancelled, nothing saved" });
  } catch (error) {
    showError(bridgeErrorText(error), { title: `The video of ${name} was not saved` });
  } finally {
    recording.set(NO_RECORDING);
    unsubscribe?.();
  }
}
