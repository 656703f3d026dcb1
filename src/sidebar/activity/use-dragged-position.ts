import { type PointerEvent, useState } from "react";
import { z } from "zod";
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

  function startDrag(event: PointerEvent<HTMLElement>) {
    if (event.target instanceof Element && event.target.closest("button")) return;
    const offset = { x: event.clientX - x, y: event.clientY - y };
    const head = event.currentTarget;
    const follow = (moved: globalThis.PointerEvent) =>
      setPosition(clampToWindow({ x: moved.clientX - offset.x, y: moved.clientY - offset.y }));
    const endDrag = (released: globalThis.PointerEvent) => {
      head.removeEventListener("pointermove", follow);
      head.removeEventListener("lostpointercapture", endDrag);
      writeStored(
        ACTIVITY_PANEL_POSITION_KEY,
        clampToWindow({ x: released.clientX - offset.x, y: released.clientY - offset.y }),
      );
    };
    head.setPointerCapture(event.pointerId);
    head.addEventListener("pointermove", follow);
    head.addEventListener("lostpointercapture", endDrag);
  }
  return { position: { left: x, top: y }, startDrag };
}

function defaultPosition(): Position {
  return { x: Math.max(16, innerWidth - 400), y: 72 };
}

function clampToWindow({ x, y }: Position): Position {
  const within = (value: number, most: number) => Math.max(0, Math.min(value, most));
  return { x: within(x, innerWidth - MIN_VISIBLE_WIDTH), y: within(y, innerHeight - MIN_VISIBLE_HEIGHT) };
}
