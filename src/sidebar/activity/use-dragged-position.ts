import { type PointerEvent, useState } from "react";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const POSITION_KEY = "orvane.activityPanel.position";

/** How much of the panel always stays inside the window, so that it can be taken hold of again. */
const KEPT_WIDTH = 120;
const KEPT_HEIGHT = 60;

const positionSchema = z.object({ x: z.number(), y: z.number() });

type Position = z.infer<typeof positionSchema>;

/** Where a panel stands that is moved by its head; the next one opens there too. */
export function useDraggedPosition() {
  const [position, setPosition] = useState(() => readStored(POSITION_KEY, positionSchema, usualPosition()));
  const { x, y } = keepInside(position);

  function takeHold(event: PointerEvent<HTMLElement>) {
    if (event.target instanceof Element && event.target.closest("button")) return;
    const offset = { x: event.clientX - x, y: event.clientY - y };
    const head = event.currentTarget;
    const follow = (moved: globalThis.PointerEvent) =>
      setPosition(keepInside({ x: moved.clientX - offset.x, y: moved.clientY - offset.y }));
    const letGo = (released: globalThis.PointerEvent) => {
      head.removeEventListener("pointermove", follow);
      head.removeEventListener("lostpointercapture", letGo);
      writeStored(POSITION_KEY, keepInside({ x: released.clientX - offset.x, y: released.clientY - offset.y }));
    };
    head.setPointerCapture(event.pointerId);
    head.addEventListener("pointermove", follow);
    head.addEventListener("lostpointercapture", letGo);
  }
  return { position: { left: x, top: y }, takeHold };
}

function usualPosition(): Position {
  return { x: Math.max(16, innerWidth - 400), y: 72 };
}

function keepInside({ x, y }: Position): Position {
  const within = (value: number, most: number) => Math.max(0, Math.min(value, most));
  return { x: within(x, innerWidth - KEPT_WIDTH), y: within(y, innerHeight - KEPT_HEIGHT) };
}
