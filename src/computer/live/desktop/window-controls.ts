import type { PointerEvent } from "react";
import type { PortalApp } from "../activity/portal-app";
import { movedRect, offsetOf, offsetToDock, type Point, rectStyle, resizedRect, type WindowRect } from "./geometry";
import { trackPointer } from "./track-pointer";
import type { Desktop } from "./use-desktop";

type Press = PointerEvent<HTMLElement>;

/** The position of a window's frame, and its event handlers. */
export interface WindowControls {
  readonly rect: WindowRect;
  readonly maximized: boolean;
  /** Set while the window is being minimised: the offset to the dock, in virtual pixels. */
  readonly leaving?: { readonly dx: number; readonly dy: number };
  readonly onFocus: () => void;
  readonly onClose: () => void;
  readonly onMinimize: () => void;
  readonly onToggleMax: () => void;
  readonly onDragStart: (press: Press) => void;
  readonly onResizeStart: (direction: Point) => (press: Press) => void;
}

export function windowControls(desktop: Desktop, app: PortalApp): WindowControls {
  const { state, dispatch, screen } = desktop;
  const rect = desktop.rectOf(app);
  return {
    rect,
    maximized: state.maximized === app,
    leaving: state.leaving === app ? offsetToDock(rect, screen) : undefined,
    onFocus: () => dispatch({ type: "focus", app }),
    onClose: () => desktop.close(app),
    onMinimize: () => dispatch({ type: "startMinimizing", app }),
    onToggleMax: () => dispatch({ type: "toggleMaximized", app }),
    onDragStart: (press) => startWindowDrag(press, desktop, app),
    onResizeStart: (direction) => (press) => startWindowResize(press, desktop, app, direction),
  };
}

function startWindowDrag(press: Press, { state, dispatch, screen, rectOf }: Desktop, app: PortalApp): void {
  const start = rectOf(app);
  trackWindow(press, {
    rectAt: (delta) => movedRect(start, delta, screen),
    preview: ({ l, t }) => ({
      translate: `${((l - start.l) / 100) * screen.width}px ${((t - start.t) / 100) * screen.height}px`,
    }),
    settle: ({ l, t }) => ({ translate: "", left: `${l}%`, top: `${t}%` }),
    commit(rect) {
      const { dx, dy } = offsetOf(app, rect);
      dispatch({ type: "place", app, offset: { ...state.offsets[app], dx, dy } });
    },
  });
}

function startWindowResize(
  press: Press,
  { dispatch, screen, rectOf }: Desktop,
  app: PortalApp,
  direction: Point,
): void {
  const start = rectOf(app);
  trackWindow(press, {
    rectAt: (delta) => resizedRect(start, direction, delta, screen),
    preview: rectStyle,
    settle: rectStyle,
    commit: (rect) => dispatch({ type: "place", app, offset: offsetOf(app, rect) }),
  });
}

interface WindowGesture {
  rectAt(delta: Point): WindowRect;
  /** Returns the frame's style for a rectangle during the gesture. `settle` does the same for its end. */
  preview(rect: WindowRect): Partial<CSSStyleDeclaration>;
  settle(rect: WindowRect): Partial<CSSStyleDeclaration>;
  commit(rect: WindowRect): void;
}

/**
 * Drags or resizes a window by writing its frame's style directly, so that nothing renders or is stored before the
 * release.
 */
function trackWindow(press: Press, gesture: WindowGesture): void {
  const style = press.currentTarget.closest<HTMLElement>(".portal-window")?.style;
  if (!style) return;
  trackPointer(press, {
    onMove: ({ delta }) => Object.assign(style, { transition: "none" }, gesture.preview(gesture.rectAt(delta))),
    onEnd(position) {
      if (!position) return;
      const rect = gesture.rectAt(position.delta);
      Object.assign(style, { transition: "none" }, gesture.settle(rect));
      gesture.commit(rect);
      // Wait for the second frame: the first callback runs before the styles of the drop are computed.
      requestAnimationFrame(() => requestAnimationFrame(() => style.removeProperty("transition")));
    },
  });
}
