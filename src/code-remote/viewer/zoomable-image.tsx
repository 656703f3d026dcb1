import { type PointerEvent, useRef } from "react";
import { useCheckedImage } from "@/lib/images/check-svg";
import { NO_ZOOM, type Point, type Zoom, zoomByPinch } from "./zoom";

interface ZoomableImageProps {
  readonly src: string;
  readonly alt: string;
  readonly onError: () => void;
}

/** An image that fits its parent. Two fingers zoom it, and one finger moves it while it is zoomed in. */
export function ZoomableImage({ src, alt, onError }: ZoomableImageProps) {
  const image = useRef<HTMLImageElement>(null);
  const fingers = useRef(new Map<number, Point>());
  const zoom = useRef<Zoom>(NO_ZOOM);

  function moveImage(event: PointerEvent<HTMLElement>) {
    if (!fingers.current.has(event.pointerId)) return;
    const before = [...fingers.current.values()];
    const frame = event.currentTarget.getBoundingClientRect();
    fingers.current.set(event.pointerId, pointFromCentre(frame, event));
    const corner = { x: frame.width / 2, y: frame.height / 2 };
    zoom.current = zoomByPinch(zoom.current, before, [...fingers.current.values()], corner);
    const { scale, x, y } = zoom.current;
    if (image.current) image.current.style.transform = `translate(${x}px, ${y}px) scale(${scale})`;
  }
  return (
    <div
      className="flex size-full touch-none items-center justify-center overflow-hidden bg-black"
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        fingers.current.set(event.pointerId, pointFromCentre(event.currentTarget.getBoundingClientRect(), event));
      }}
      onPointerMove={moveImage}
      onPointerUp={({ pointerId }) => fingers.current.delete(pointerId)}
      onPointerCancel={({ pointerId }) => fingers.current.delete(pointerId)}
    >
      <img
        ref={image}
        src={useCheckedImage(src)}
        alt={alt}
        draggable={false}
        referrerPolicy="no-referrer"
        className="checkerboard max-h-full max-w-full"
        onError={onError}
      />
    </div>
  );
}

/** The pointer's position relative to the centre of the frame, around which the image is scaled. */
function pointFromCentre({ left, top, width, height }: DOMRect, { clientX, clientY }: PointerEvent): Point {
  return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
}
