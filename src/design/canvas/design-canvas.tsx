import { useMemo, useRef } from "react";
import { currentPage } from "../model/session";
import { useDesignSession, useSessionValue } from "../session-context";
import { BoardStyles } from "./boards/board-styles";
import { Boards } from "./boards/boards";
import { createCanvas } from "./canvas-state";
import { openMenuAt, selectDeeper } from "./input/clicks";
import { allowFileDrop, dropFiles } from "./input/drop-files";
import { useHeldKeys } from "./input/use-held-keys";
import { usePointerGestures } from "./input/use-pointer-gestures";
import { useWheel } from "./input/use-wheel";
import { Overlays } from "./overlays/overlays";
import { useLayoutChanges } from "./use-layout-changes";
import "./canvas.css";

/** The canvas with the boards of the current page. It fills its positioned parent. */
export function DesignCanvas() {
  const session = useDesignSession();
  const canvas = useMemo(() => createCanvas(session), [session]);
  const background = useSessionValue((current) => currentPage(current)?.background);
  const ref = useRef<HTMLDivElement>(null);
  useLayoutChanges(canvas, ref);
  usePointerGestures(canvas, ref);
  useWheel(canvas, ref);
  useHeldKeys(canvas, ref);

  return (
    <div
      ref={ref}
      data-design-canvas=""
      role="application"
      aria-label="Design canvas"
      tabIndex={-1}
      className="absolute inset-0 isolate touch-none select-none overflow-clip bg-inset outline-none"
      style={{ background }}
      onDoubleClick={(event) => selectDeeper(canvas, event.nativeEvent)}
      onContextMenu={(event) => openMenuAt(canvas, event.nativeEvent)}
      onDragOver={(event) => allowFileDrop(event.nativeEvent)}
      onDrop={(event) => dropFiles(canvas, event.nativeEvent)}
    >
      <BoardStyles />
      <Boards canvas={canvas} />
      <Overlays canvas={canvas} />
    </div>
  );
}
