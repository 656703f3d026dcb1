import { type KeyboardEvent, type PointerEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { wheelUnitPx } from "@/lib/pointer/wheel-unit";
import { classNames } from "@/ui/class-names";
import { mapFramePoint } from "../control/map-frame-point";
import { trackHeldInput } from "./held-input";
import { type BrowserInputEvent, clampWheel, inputModifiers, type MouseButton, textInputEvents } from "./input-event";
import type { BrowserFrame, LiveBrowserState } from "./live-browser-session";

const BUTTONS: Readonly<Record<number, MouseButton>> = { 1: "middle", 2: "right" };
const MAX_CLICK_COUNT = 3;
const MULTI_CLICK_MS = 500;
const MULTI_CLICK_PX = 5;

interface LiveBrowserFrameProps {
  readonly frame: BrowserFrame;
  /** The size of the remote page, for frames that do not have their own. */
  readonly viewport: LiveBrowserState["viewport"];
  /** Whether the picture accepts input. */
  readonly driving: boolean;
  readonly input: (event: BrowserInputEvent) => void;
  /** Called once for each frame that was displayed. */
  readonly acknowledge: (frame: BrowserFrame) => void;
  readonly onDecodeError: (frame: BrowserFrame) => void;
  /** Moves focus to the toolbar. Needed because the picture captures every key, including Tab. */
  readonly onReturnToToolbar: () => void;
}

export function LiveBrowserFrame({
  frame,
  viewport,
  driving,
  input,
  acknowledge,
  onDecodeError,
  onReturnToToolbar,
}: LiveBrowserFrameProps) {
  const page = frame.size ?? viewport;
  const picture = useRef<HTMLImageElement>(null);
  const acknowledged = useRef<BrowserFrame>(null);
  const click = useRef<Click>(undefined);
  const [broken, setBroken] = useState<BrowserFrame>();
  const held = useMemo(() => trackHeldInput(input), [input]);

  function acknowledgeShown() {
    const last = acknowledged.current;
    if (!isShown(picture.current, frame) || (last?.source === frame.source && last.seq === frame.seq)) return;
    acknowledged.current = frame;
    acknowledge(frame);
  }
  const acknowledgeRepeated = useEffectEvent(acknowledgeShown);
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run once per frame
  useEffect(() => {
    // Needed if the picture has not changed: the image element then fires no load event.
    const request = requestAnimationFrame(() => acknowledgeRepeated());
    return () => cancelAnimationFrame(request);
  }, [frame]);

  useEffect(() => {
    if (!driving) return undefined;
    window.addEventListener("blur", held.release);
    return () => {
      window.removeEventListener("blur", held.release);
      held.release();
    };
  }, [driving, held]);

  function pointOf({ clientX: x, clientY: y }: { clientX: number; clientY: number }, isClamped = false) {
    const image = picture.current;
    if (!image || !isShown(image, frame)) return undefined;
    const size = { width: image.naturalWidth, height: image.naturalHeight };
    return mapFramePoint({ box: image.getBoundingClientRect(), picture: size }, page, { x, y }, isClamped);
  }

  const sendWheel = useEffectEvent((event: WheelEvent) => {
    if (!driving) return;
    event.preventDefault();
    const point = pointOf(event);
    if (!point) return;
    const unit = wheelUnitPx(event, page.height);
    const [deltaX, deltaY] = [clampWheel(event.deltaX * unit), clampWheel(event.deltaY * unit)];
    const modifiers = inputModifiers(event);
    held.send({ type: "input_mouse", eventType: "mouseWheel", ...point, deltaX, deltaY, modifiers });
  });
  useEffect(() => {
    // React's wheel listeners are passive, so they cannot keep the page from scrolling.
    const handleWheel = (event: WheelEvent) => sendWheel(event);
    const image = picture.current;
    image?.addEventListener("wheel", handleWheel, { passive: false });
    return () => image?.removeEventListener("wheel", handleWheel);
  }, []);

  function handlePointerDown(event: PointerEvent<HTMLElement>) {
    const point = pointOf(event);
    if (!point) return;
    event.preventDefault();
    event.currentTarget.focus({ preventScroll: true });
    event.currentTarget.setPointerCapture(event.pointerId);
    click.current = nextClick(click.current, event);
    held.send({ type: "input_mouse", eventType: "mousePressed", ...point, ...clickOf(event, click.current) });
  }
  function handlePointerUp(event: PointerEvent<HTMLElement>) {
    event.preventDefault();
    const point = pointOf(event, event.currentTarget.hasPointerCapture(event.pointerId));
    if (point)
      held.send({ type: "input_mouse", eventType: "mouseReleased", ...point, ...clickOf(event, click.current) });
    else held.release();
  }
  function handlePointerMove(event: PointerEvent<HTMLElement>) {
    const point = pointOf(event, event.currentTarget.hasPointerCapture(event.pointerId));
    if (!point) return;
    const button = heldButton(event.buttons);
    held.send({ type: "input_mouse", eventType: "mouseMoved", ...point, button, modifiers: inputModifiers(event) });
  }

  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent) || isPasteKey(event)) return;
    event.preventDefault();
    if (isReturnKey(event)) {
      event.stopPropagation();
      held.release();
      onReturnToToolbar();
      return;
    }
    const types = event.key.length === 1 && !event.metaKey && !event.ctrlKey && !event.altKey;
    held.send({ ...keyOf(event, "keyDown"), ...(types && { text: event.key }) });
  }
  function handleKeyUp(event: KeyboardEvent) {
    if (isPasteKey(event)) return;
    event.preventDefault();
    if (!isReturnKey(event)) held.send(keyOf(event, "keyUp"));
  }

  return (
    <img
      ref={picture}
      src={frame.source}
      alt="Live bot browser"
      draggable={false}
      className={classNames(
        "size-full select-none object-contain -outline-offset-2 focus-visible:outline-2 focus-visible:outline-focus",
        broken === frame && "opacity-0", // stays mounted to keep focus for the next frame
      )}
      onLoad={acknowledgeShown}
      onError={() => {
        setBroken(frame);
        onDecodeError(frame);
      }}
      {...(driving && {
        "data-remote-keys": true,
        tabIndex: 0,
        title: "Shift+Escape returns to the browser address bar.",
        "aria-description":
          "Keyboard input goes to the remote page. Press Shift+Escape to return to the browser address bar.",
        "aria-keyshortcuts": "Shift+Escape",
        onContextMenu: (event) => event.preventDefault(),
        onPointerDown: handlePointerDown,
        onPointerUp: handlePointerUp,
        onPointerMove: handlePointerMove,
        onPointerCancel: held.release,
        onBlur: held.release,
        onKeyDown: handleKeyDown,
        onKeyUp: handleKeyUp,
        onPaste: (event) => {
          event.preventDefault();
          for (const input of textInputEvents(event.clipboardData.getData("text/plain"))) held.send(input);
        },
      })}
    />
  );
}

/** Whether the image element already displays this frame instead of the previous one. */
function isShown(image: HTMLImageElement | null, { source }: BrowserFrame): boolean {
  return image?.complete === true && image.naturalWidth > 0 && image.getAttribute("src") === source;
}

interface Click {
  readonly button: number;
  readonly x: number;
  readonly y: number;
  readonly at: number;
  /** 2 for the second press of a double click, and so on. */
  readonly count: number;
}

/** Counts the presses of a double or triple click, because pointer events have no click count. */
function nextClick(last: Click | undefined, { button, clientX: x, clientY: y, timeStamp: at }: PointerEvent): Click {
  const isRepeated =
    last?.button === button && at - last.at < MULTI_CLICK_MS && Math.hypot(x - last.x, y - last.y) < MULTI_CLICK_PX;
  return { button, x, y, at, count: isRepeated ? last.count + 1 : 1 };
}

function clickOf(event: PointerEvent, click: Click | undefined) {
  const clickCount = Math.min(MAX_CLICK_COUNT, event.detail || (click?.count ?? 1));
  return { button: BUTTONS[event.button] ?? "left", clickCount, modifiers: inputModifiers(event) };
}

function heldButton(buttons: number): MouseButton | "none" {
  if (buttons & 1) return "left";
  if (buttons & 2) return "right";
  return buttons & 4 ? "middle" : "none";
}

function keyOf<Kind extends "keyDown" | "keyUp">(event: KeyboardEvent, eventType: Kind) {
  const { key, code, keyCode } = event;
  const modifiers = inputModifiers(event);
  return { type: "input_keyboard", eventType, key, code, windowsVirtualKeyCode: keyCode, modifiers } as const;
}

function isReturnKey({ key, shiftKey }: KeyboardEvent): boolean {
  return key === "Escape" && shiftKey;
}

/** Whether the key press pastes. It is not forwarded, because the paste event that follows has the text. */
function isPasteKey(event: KeyboardEvent): boolean {
  return (event.ctrlKey || event.metaKey) && shortcutLetter(event) === "v";
}
