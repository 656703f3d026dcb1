import type { DesignArtboard } from "@shared/design/types";
import { useCallback, useEffect, useMemo, useRef, useSyncExternalStore } from "react";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { selectedBoardIds } from "../../model/selection";
import { subscribeToAll } from "../../model/store";
import { subscribeToZoom } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { createBoardSnapshots, showsAsSnapshot, snapshotUrl } from "./board-snapshots";

export interface BoardPicture {
  /** The URL of the picture. It is empty until the pictures on disk have been loaded; the board is white until then. */
  readonly url: string;
  /**
   * Whether the picture replaces the layers because the board is too small on the screen. Otherwise it is only shown
   * until the layers are mounted.
   */
  readonly replacesLayers: boolean;
}

/** Returns the pictures that are shown instead of boards, by board id. */
export function useBoardPictures(
  canvas: Canvas,
  boards: readonly DesignArtboard[],
): Readonly<Record<string, BoardPicture>> {
  const snapshots = useMemo(() => createBoardSnapshots(canvas), [canvas]);
  useEffect(() => snapshots.start(), [snapshots]);
  const shown = useRef<Readonly<Record<string, BoardPicture>>>({});
  const subscribe = useCallback(
    (listener: () => void) => {
      const stops = [
        subscribeToAll([canvas.document, canvas.editor, canvas.state, snapshots], listener),
        subscribeToZoom(canvas.viewport, listener),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
    [canvas, snapshots],
  );
  return useSyncExternalStore(subscribe, () => {
    const { isReady } = snapshots.get();
    const { zoom } = canvas.viewport.get();
    const { linksShown } = canvas.editor.get();
    const inUse = boardsInUse(canvas);
    const pictures = boards.flatMap((board): [string, BoardPicture][] => {
      const isSmall = !linksShown && !inUse.has(board.id) && showsAsSnapshot(board.width, zoom, devicePixelRatio);
      const url = snapshotUrl(canvas, snapshots.get(), board) ?? (isReady || !isSmall ? undefined : "");
      return url === undefined ? [] : [[board.id, { url, replacesLayers: isSmall }]];
    });
    const next = Object.fromEntries(pictures);
    if (!isShallowEqual(next, shown.current, isShallowEqual)) shown.current = next;
    return shown.current;
  });
}

/** Returns the ids of boards with hovered, selected or edited layers. */
function boardsInUse({ editor, state }: Canvas): ReadonlySet<string | undefined> {
  const { selection, hover, editing } = editor.get();
  const selected = selection ? selectedBoardIds(selection) : [];
  return new Set([...selected, hover?.board, editing?.board, state.get().hover?.board]);
}
