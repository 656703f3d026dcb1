import { clamp } from "@shared/values/clamp";
import { type PointerEvent, useEffect, useState } from "react";
import type { PortalApp } from "../activity/portal-app";
import type { Point } from "../desktop/geometry";
import { type PointerPosition, trackPointer } from "../desktop/track-pointer";
import type { Desktop } from "../desktop/use-desktop";

/** The mascot's position in each app's window, as fractions of the window's width and height. */
const MASCOT_ANCHORS: Readonly<Record<PortalApp, Point>> = {
  browser: { x: 0.5, y: 0.075 },
  files: { x: 0.42, y: 0.3 },
  editor: { x: 0.55, y: 0.42 },
  terminal: { x: 0.35, y: 0.82 },
  apps: { x: 0.5, y: 0.6 },
  screen: { x: 0.5, y: 0.5 },
};

const START: Point = { x: 52, y: 44 };
const DRAG_THRESHOLD = 4;
const TRAVEL_MS = 820;

interface MascotListeners {
  readonly onClick: () => void;
  readonly onDrop: () => void;
}

/** The mascot's position in percent of the screen: beside the window in use, or where the user has dropped it. */
export function useMascotPosition(desktop: Desktop, { onClick, onDrop }: MascotListeners) {
  const [anchor, setAnchor] = useState(START);
  const wanted = anchorOf(desktop);
  if (wanted && (wanted.x !== anchor.x || wanted.y !== anchor.y)) setAnchor(wanted);

  const [held, setHeld] = useState<Point>();
  const [dropped, setDropped] = useState<Point>();
  const liveStepId = desktop.scene.live ? desktop.scene.current?.id : undefined;
  const [lastLiveStepId, setLastLiveStepId] = useState(liveStepId);
  if (liveStepId && liveStepId !== lastLiveStepId) {
    setLastLiveStepId(liveStepId);
    setDropped(undefined);
  }

  const resting = dropped ?? anchor;
  const spot = `${Math.round(resting.x)},${Math.round(resting.y)}`;
  const [reachedSpot, setReachedSpot] = useState(spot);
  useEffect(() => {
    const timer = setTimeout(() => setReachedSpot(spot), TRAVEL_MS);
    return () => clearTimeout(timer);
  }, [spot]);

  function grabMascot(press: PointerEvent<HTMLElement>) {
    let isDrag = false;
    const draggedPosition = ({ distance, at }: PointerPosition) => {
      isDrag ||= distance >= DRAG_THRESHOLD;
      return isDrag ? { x: clamp(at.x, 1, 96), y: clamp(at.y, 4, 90) } : undefined;
    };
    trackPointer(press, {
      onMove: (position) => setHeld(draggedPosition(position)),
      onEnd(position, isReleased) {
        const end = position && draggedPosition(position);
        setHeld(undefined);
        if (end) setDropped(end);
        if (end) onDrop();
        else if (isReleased) onClick();
      },
    });
  }

  return { position: held ?? resting, dragging: !!held, travelling: spot !== reachedSpot, grabMascot };
}

function anchorOf({ state, scene, rectOf }: Desktop): Point | undefined {
  const app = state.openedFile ? "editor" : (state.focused ?? scene.currentApp);
  if (!app || !scene.visibleApps.includes(app)) return undefined;
  const { l, t, w, h } = rectOf(app);
  return { x: l + w * MASCOT_ANCHORS[app].x, y: t + h * MASCOT_ANCHORS[app].y };
}
