import { type PointerEvent, useState } from "react";
import { z } from "zod";
import { followPointer } from "@/lib/pointer/follow-pointer";
import { readStored, writeStored } from "@/lib/storage/stored";

const ACTIVITY_PANEL_POSITION_KEY = "orvane.activityPanel.position";

/** How many pixels of the panel always stay inside the window, so that it can be dragged back. */
const MIN_VISIBLE_WIDTH = 120;
const MIN_VISIBLE_HEIGHT = 60;

const positionSchema = z.object({ x: z.number(), y: z.number() });

type Position = z.infer<typeof positionSchema>;

/** The position of the activity panel, which is dragged by its header. It is persisted for the next opening. */
export function useDraggedPosition() {
  const [position, setPosition] = useState(() =>
    readStored(ACTIVITY_PANEL_POSITION_KEY, positionSchema, defaultPosition()),
  );
  const { x, y } = clampToWindow(position);

  function startDrag(press: PointerEvent<HTMLElement>) {
    if (press.target instanceof Element && press.target.closest("button")) return;
    const offset = { x: press.clientX - x, y: press.clientY - y };
    let dragged = { x, y };
    followPointer(press.pointerId, {
      onMove({ clientX, clientY }) {
        dragged = clampToWindow({ x: clientX - offset.x, y: clientY - offset.y });
        setPosition(dragged);
      },
      onEnd: () => writeStored(ACTIVITY_PANEL_POSITION_KEY, dragged),
    });
    press.currentTarget.setPointerCapture(press.pointerId); // keeps embedded pages from receiving the events
  }
  return { position: { left: x, top: y }, startDrag };
}

function defaultPosition(): Position {
  return { x: Math.max(16, innerWidth - 400), y: 72 };
}

function clampToWindow({ x, y }: Position): Position {
  const clampCoordinate = (value: number, most: number) => Math.max(0, Math.min(value, most));
  return {
    x: clampCoordinate(x, innerWidth - MIN_VISIBLE_WIDTH),
    y: clampCoordinate(y, innerHeight - MIN_VISIBLE_HEIGHT),
  };
}
