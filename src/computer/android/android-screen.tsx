import { type KeyboardEvent, type PointerEvent, useEffect, useEffectEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui";
import { mapPicturePoint } from "../control/map-frame-point";
import { type AndroidInputEvent, keyGesture, pressGesture, scrollGesture } from "./input-gesture";

/** A trackpad gesture ends when no wheel event has arrived for this long. */
const SCROLL_END_MS = 80;

interface AndroidScreenProps {
  readonly name: string;
  readonly picture: string | undefined;
  readonly onInput: (event: AndroidInputEvent) => void;
}

/** The phone's screen. It forwards clicks, swipes, scrolling and key presses to the phone. */
export function AndroidScreen({ name, picture, onInput }: AndroidScreenProps) {
  const screen = useRef<HTMLDivElement>(null);
  const image = useRef<HTMLImageElement>(null);
  const press = useRef<{ readonly x: number; readonly y: number; readonly at: number }>(undefined);

  function sizeOf({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) {
    return { width, height };
  }
  function pointOf({ clientX: x, clientY: y }: PointerEvent, isClamped = false) {
    if (!screen.current || !image.current) return undefined;
    const box = screen.current.getBoundingClientRect();
    return mapPicturePoint({ box, picture: sizeOf(image.current) }, { x, y }, isClamped);
  }

  function startPress(event: PointerEvent<HTMLElement>) {
    const point = pointOf(event);
    if (!point) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    press.current = { ...point, at: performance.now() };
  }
  function endPress(event: PointerEvent<HTMLElement>) {
    const start = press.current;
    const end = pointOf(event, true);
    press.current = undefined;
    if (start && end && image.current) {
      onInput(pressGesture(start, end, performance.now() - start.at, sizeOf(image.current)));
    }
    event.currentTarget.focus({ preventScroll: true });
  }
  function pressKey(event: KeyboardEvent) {
    const gesture = keyGesture(event);
    if (!gesture) return;
    event.preventDefault();
    event.stopPropagation();
    onInput(gesture);
  }

  const scroll = useEffectEvent((x: number, y: number) => {
    const gesture = image.current && scrollGesture({ x, y }, sizeOf(image.current));
    if (gesture) onInput(gesture);
  });
  useEffect(() => {
    let sum = { x: 0, y: 0 };
    let timer: ReturnType<typeof setTimeout> | undefined;
    const finishScroll = () => {
      const { x, y } = sum;
      sum = { x: 0, y: 0 };
      scroll(x, y);
    };
    // React's wheel listeners are passive, so they cannot keep the page from scrolling.
    const addWheelDelta = (event: WheelEvent) => {
      if (!image.current?.naturalWidth) return;
      event.preventDefault();
      sum = { x: sum.x + event.deltaX, y: sum.y + event.deltaY };
      clearTimeout(timer);
      timer = setTimeout(finishScroll, SCROLL_END_MS);
    };
    const target = screen.current;
    target?.addEventListener("wheel", addWheelDelta, { passive: false });
    return () => {
      target?.removeEventListener("wheel", addWheelDelta);
      clearTimeout(timer);
    };
  }, []);

  return (
    <div
      ref={screen}
      role="application"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the element forwards key presses to the phone
      tabIndex={0}
      aria-label={translate("computer.android.screenAria", { name })}
      className="grid h-130 w-full touch-none select-none place-items-center overflow-hidden rounded-lg bg-black"
      onPointerDown={startPress}
      onPointerUp={endPress}
      onPointerCancel={() => {
        press.current = undefined;
      }}
      onKeyDown={pressKey}
    >
      {picture ? (
        <img
          ref={image}
          src={picture}
          alt={translate("computer.android.screenAlt", { name })}
          draggable={false}
          className="size-full min-h-0 object-contain"
        />
      ) : (
        <Spinner className="size-5 text-white" />
      )}
    </div>
  );
}
