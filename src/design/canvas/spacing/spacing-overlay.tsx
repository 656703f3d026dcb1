// biome-ignore-all lint/suspicious/noArrayIndexKey: spaces and their handles have no identity and no state
import { useState } from "react";
import { boxAround, centerOf, type Point } from "../../model/geometry";
import { spacedLayersOf } from "../../model/spacing/spacing-layout";
import { type CanvasViewport, toScreenBox, toScreenPoint } from "../../model/viewport";
import { SPACING_COLOR } from "../overlays/marks";
import { AXIS_CURSORS, boxStyle, type OverlayProps } from "../overlays/overlay-props";
import { type HandleGroup, handleGroupsOf } from "./handle-groups";

const LABEL_OFFSET_PX = 14;
const HIT_SIZES = { x: { width: 10, height: 20 }, y: { width: 20, height: 10 } };
const spacingTint = (percent: number) => `color-mix(in srgb, ${SPACING_COLOR} ${percent}%, transparent)`;
const STRIPES = `repeating-linear-gradient(135deg, ${spacingTint(35)} 0 1px, ${spacingTint(12)} 1px 5px)`;

/** The handles for gaps and padding. `startSpacingDrag` recognises them by their data attributes. */
export function SpacingOverlay({ view, boxes, gesture }: OverlayProps) {
  const drag = gesture?.spacing;
  // While layers are dragged, use the layout of the drag: measured gaps can be uneven, because positions are rounded to
  // whole pixels.
  const layout = drag?.layout ?? boxes.spacing;
  if (!layout) return null;
  const labelAt = drag?.label && toScreenPoint(drag.label.at, view);
  return (
    <>
      {handleGroupsOf(layout, view.zoom).map((group) => (
        <SpacingHandles key={group.name} group={group} view={view} isDragged={drag?.handle === group.name} />
      ))}
      {layout.kind !== "frame" &&
        spacedLayersOf(layout).map((box) => (
          <SwapDot key={box.id} id={box.id} at={toScreenPoint(centerOf(box), view)} />
        ))}
      {labelAt && (
        <Pill at={{ x: labelAt.x + LABEL_OFFSET_PX, y: labelAt.y + LABEL_OFFSET_PX }} text={drag.label.text} />
      )}
    </>
  );
}

function SpacingHandles({ group, view, isDragged }: { group: HandleGroup; view: CanvasViewport; isDragged: boolean }) {
  const [isHovered, setHovered] = useState(false);
  const { name, dragAxis, title, spaces, isShaded, label } = group;
  const points = group.points.map((point) => toScreenPoint(point, view));
  const [first] = points;
  const background = isHovered || isDragged ? STRIPES : isShaded && spacingTint(10);
  return (
    <div onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
      {background &&
        spaces.map((space, index) => <div key={index} style={{ ...boxStyle(toScreenBox(space, view)), background }} />)}
      {points.map((point, index) => (
        <div
          key={index}
          data-spacing-handle={name}
          title={title}
          className="pointer-events-auto grid place-items-center"
          style={{ ...boxStyle(boxAround(point, HIT_SIZES[dragAxis])), cursor: AXIS_CURSORS[dragAxis] }}
        >
          <div
            className={`rounded-full ring-1 ring-white ${dragAxis === "x" ? "h-3 w-0.5" : "h-0.5 w-3"}`}
            style={{ background: SPACING_COLOR }}
          />
        </div>
      ))}
      {label && first && (
        <Pill
          isCentered
          at={{ x: first.x, y: first.y + LABEL_OFFSET_PX }}
          text={isHovered ? `${label} · click to set` : label}
        />
      )}
    </div>
  );
}

function SwapDot({ id, at }: { id: string; at: Point }) {
  return (
    <div
      data-spacing-handle="swap"
      data-swap={id}
      title="Drag to swap places with the others"
      className="inset-ring-[1.5px] pointer-events-auto cursor-grab rounded-full bg-white"
      style={{ ...boxStyle(boxAround(at, { width: 10, height: 10 })), color: SPACING_COLOR }}
    />
  );
}

function Pill({ at, text, isCentered }: { at: Point; text: string; isCentered?: boolean }) {
  return (
    <div
      className="absolute whitespace-nowrap rounded-xs px-1.5 py-px font-medium text-white text-xs tabular-nums"
      style={{ left: at.x, top: at.y, translate: isCentered ? "-50%" : undefined, background: SPACING_COLOR }}
    >
      {text}
    </div>
  );
}
