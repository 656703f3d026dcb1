import type { DesignNode } from "@shared/design/types";
import { optionOrUndefined } from "@shared/design/values";
import type { MeasuredLayer } from "../../../canvas/measure";
import { findNestedInstanceKey } from "../../../model/components/copy-ids";
import { pxNumber } from "../../../model/css-values";
import { AXES, type Axis } from "../../../model/geometry";
import {
  axisExtent,
  CONSTRAINT_LABELS,
  constraintOf,
  constraintOffsets,
  constraintPosition,
  isCenteredOnOffset,
} from "../../../model/layout/constraints";
import { isAbsolute } from "../../../model/layout/frame-kinds";
import { SelectField } from "../../controls/choice-fields";
import { NumberField } from "../../controls/number-fields";
import { FieldPairs, Note } from "../section";
import type { StyleSectionProps } from "../section-props";

interface PositionProps extends StyleSectionProps {
  readonly measured: MeasuredLayer | null;
}

interface ConstraintsProps extends PositionProps {
  readonly tree: DesignNode;
}

const OFFSETS = { x: "left", y: "top" } as const;
const ARROWS = { x: "↔", y: "↕" } as const;
const CONSTRAINTS = ["start", "end", "both", "center", "scale"] as const;

export function PositionFields(props: PositionProps) {
  return AXES.map((axis) => <PositionField key={axis} {...props} axis={axis} />);
}

function PositionField({ node, measured, axis, onStyle }: PositionProps & { readonly axis: Axis }) {
  const { style } = node;
  const label = axis.toUpperCase();
  const offset = OFFSETS[axis];
  const key = `${offset}:${node.id}`;
  const constraint = constraintOf(style, axis);
  // If a layer is centred on a point, `left` and `top` are those of the point. Show the measured position instead.
  const hasPlainOffset = constraint === "start" && !isCenteredOnOffset(style, axis);
  if (!isAbsolute(node) || !measured || hasPlainOffset) {
    const shown = isAbsolute(node) ? { value: style[offset], placeholder: "0" } : { value: null, placeholder: "–" };
    const commit = (value: string | null) => onStyle({ [offset]: value }, key);
    return <NumberField px label={label} disabled={!isAbsolute(node)} {...shown} onCommit={commit} />;
  }

  const { size, parentSize } = axisExtent(measured, axis);
  const moveTo = (value: string | null) =>
    onStyle(constraintOffsets(style, axis, constraint, pxNumber(value ?? "") ?? 0, size, parentSize, true), key);
  const position = Math.round(constraintPosition(style, axis, size, parentSize));
  return <NumberField px label={label} value={String(position)} onCommit={moveTo} />;
}

export function ConstraintsSection({ tree, node: { id, type, style }, measured, onStyle }: ConstraintsProps) {
  if (!measured) return null;
  // An instance can store a layer's size, but not its offsets. With only the size stored, the layer could collapse.
  const keepsSize = findNestedInstanceKey(tree, id) !== undefined;
  const isPicture = type === "image" || type === "vector";

  const setConstraint = (axis: Axis, choice: string) => {
    const { size, parentSize } = axisExtent(measured, axis);
    const position = constraintPosition(style, axis, size, parentSize);
    const constraint = optionOrUndefined(CONSTRAINTS, choice) ?? "start";
    const patch = constraintOffsets(style, axis, constraint, position, size, parentSize, keepsSize, isPicture);
    onStyle(patch, `constraint:${axis}:${id}`);
  };

  return (
    <>
      <Note>Constraints</Note>
      <FieldPairs>
        {AXES.map((axis) => (
          <SelectField
            key={axis}
            label={ARROWS[axis]}
            value={constraintOf(style, axis)}
            options={CONSTRAINTS}
            names={CONSTRAINT_LABELS[axis]}
            onCommit={(choice) => setConstraint(axis, choice)}
          />
        ))}
      </FieldPairs>
    </>
  );
}
