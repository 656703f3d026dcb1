/* The SVG marks of the prototype view, in surface coordinates. */
import type { DesignLink } from "@shared/design/types";
import { type Box, boxBetween, endOf, middleOf, type Point } from "../../model/geometry";
import { pageOfBoard } from "../../model/pages";
import { BACK, linkArrowPath } from "../../model/prototype/links";
import { useDesignDocument } from "../../session-context";

const ARROW_HEAD_ID = "design-link-arrow-head";

export function ArrowHead() {
  return (
    <marker id={ARROW_HEAD_ID} viewBox="0 0 10 10" refX={9} refY={5} markerWidth={7} markerHeight={7} orient="auto">
      <path d="M0 0L10 5L0 10Z" className="fill-accent" />
    </marker>
  );
}

/**
 * The mark of one prototype link. `target` is the box of the linked board; undefined if that board is not on this page.
 */
export function LinkMark({ link, from, target }: { link: DesignLink; from: Box; target: Box | undefined }) {
  const isBack = link.to === BACK;
  const isMissing = !isBack && !target;
  const exists = useDesignDocument(({ snapshot }) => !!snapshot && !!pageOfBoard(snapshot.manifest, link.to));
  const missingText = exists ? "On another page" : "Board gone";
  return (
    <g data-link={link.to}>
      <rect
        {...from}
        rx={2}
        strokeWidth={1.5}
        className={`fill-accent/10 ${isMissing ? "stroke-danger" : "stroke-accent"}`}
      />
      {target && !isBack ? (
        <Arrow from={from} to={target} dashes={link.transition === "dissolve" ? "6 4" : undefined} />
      ) : (
        <LinkArrowLabel
          x={endOf(from, "x") + 6}
          y={middleOf(from, "y")}
          text={isBack ? "↩ Back" : missingText}
          isDanger={isMissing}
        />
      )}
    </g>
  );
}

export function DraggedLink({
  from,
  pointer,
  target,
}: {
  from: Box;
  pointer: Point;
  target?: { name: string; box: Box };
}) {
  if (!target) return <Arrow from={from} to={boxBetween(pointer, pointer)} dashes="5 4" />;
  const { name, box } = target;
  return (
    <>
      <rect {...box} rx={3} className="fill-accent/8 stroke-accent" />
      <Arrow from={from} to={box} />
      <LinkArrowLabel x={box.x + 8} y={box.y - 14} text={`Go to ${name}`} />
    </>
  );
}

function Arrow({ from, to, dashes }: { from: Box; to: Box; dashes?: string }) {
  const { d, start } = linkArrowPath(from, to);
  return (
    <>
      <path d={d} strokeDasharray={dashes} markerEnd={`url(#${ARROW_HEAD_ID})`} className="fill-none stroke-accent" />
      <circle cx={start.x} cy={start.y} r={3.5} className="fill-accent" />
    </>
  );
}

/** A label whose left edge is at `x` and whose vertical centre is at `y`. */
export function LinkArrowLabel({ x, y, text, isDanger }: Point & { text: string; isDanger?: boolean }) {
  const width = text.length * 6.4 + 14;
  return (
    <g transform={`translate(${x} ${y - 9})`}>
      <rect width={width} height={18} rx={9} className={isDanger ? "fill-danger" : "fill-accent"} />
      <text
        x={width / 2}
        y={12.5}
        textAnchor="middle"
        className={`font-semibold text-xs ${isDanger ? "fill-danger-ink" : "fill-accent-ink"}`}
      >
        {text}
      </text>
    </g>
  );
}
