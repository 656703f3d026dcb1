import type { DesignNode } from "@shared/design/types";
import { useState } from "react";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { setSizeMode } from "../../../actions/layout";
import type { MeasuredLayer } from "../../../canvas/measure";
import { isSetLength, optionLabel, pxNumber } from "../../../model/css-values";
import type { Dimension } from "../../../model/geometry";
import { axisExtent, constraintOf, constraintOffsets, constraintPosition } from "../../../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../../../model/layout/frame-kinds";
import { setSizeCss, sizeModeOf } from "../../../model/layout/size-modes";
import type { StylePatch } from "../../../model/style-patch";
import { useDesignSession } from "../../../session-context";
import { DropdownField } from "../../controls/choice-fields";
import { FIELD_BOX, FieldLabel } from "../../controls/field-box";
import { NumberField } from "../../controls/number-fields";
import { LengthField, nonNegative } from "../length-field";
import { FieldPairs } from "../section";
import type { LayerSectionProps, StyleSectionProps } from "../section-props";

const SIZE_MODES = [
  { value: "fixed", label: "Fixed", detail: "A set size in pixels" },
  { value: "fit", label: "Fit", detail: "Hug the content" },
  { value: "fill", label: "Fill", detail: "Take the space the parent gives" },
] as const;

const LIMITS = [
  { property: "min-width", label: "Min W" },
  { property: "max-width", label: "Max W" },
  { property: "min-height", label: "Min H" },
  { property: "max-height", label: "Max H" },
];

interface SizeModeFieldProps extends LayerSectionProps {
  readonly axis: Dimension;
  readonly measured: MeasuredLayer | null;
}

export function SizeModeField(props: SizeModeFieldProps) {
  const { board, node, parent, axis, onStyle } = props;
  const session = useDesignSession();
  const mode = sizeModeOf(node, parent, axis);
  const label = axis === "width" ? "W" : "H";
  // A drawing has no size of its own. Without a width and a height, it would fill its parent.
  const needsSize = node.type === "vector" && sizeModeOf(node, parent, axis === "width" ? "height" : "width") === "fit";
  // With "Fit", a frame collapses if all of its layers are absolute, or if it has none, like a drawn rectangle.
  const hasNoContent = node.type === "frame" && !isLayoutFrame(node) && node.children?.every(isAbsolute);
  const canFit = mode === "fit" || !(needsSize || hasNoContent);
  const options = SIZE_MODES.filter(({ value }) => value !== "fit" || canFit);

  function chooseMode(value: string) {
    const chosen = SIZE_MODES.find((option) => option.value === value);
    if (chosen) setSizeMode(session, board.id, node.id, axis, chosen.value);
  }

  return (
    <div className="grid grid-cols-[minmax(0,1fr)_auto] items-center rounded-sm bg-raised pe-0.5">
      {mode === "fixed" ? (
        <NumberField
          px
          bindable
          label={label}
          value={shownSize(props)}
          onCommit={(value) => {
            // Ignore an emptied field if the layer cannot fit its content: it would collapse or fill its parent.
            if (value !== null || canFit) onStyle(sizePatch(props, nonNegative(value)), `${axis}:${node.id}`);
          }}
        />
      ) : (
        <div className={classNames(FIELD_BOX, "pointer-events-none")}>
          <FieldLabel>{label}</FieldLabel>
          <span>{optionLabel(mode)}</span>
        </div>
      )}
      <DropdownField compact label={`${optionLabel(axis)} mode`} value={mode} options={options} onChange={chooseMode} />
    </div>
  );
}

/** Returns the size as set in the style, or the measured one if the parent's layout or a limit overrides it. */
function shownSize({ node, axis, measured }: SizeModeFieldProps): string | null {
  const size = node.style[axis];
  if (!measured) return size ?? null;
  if (isPinnedOnBothSides(node, axis)) return String(Math.round(measured[axis]));
  const px = pxNumber(size ?? "");
  const isAsSet = px === null || node.style["box-sizing"] === "content-box" || Math.abs(px - measured[axis]) < 1;
  return isSetLength(size) && isAsSet ? size : String(Math.round(measured[axis]));
}

function isPinnedOnBothSides(node: DesignNode, dimension: Dimension): boolean {
  return isAbsolute(node) && constraintOf(node.style, dimension === "width" ? "x" : "y") === "both";
}

/**
 * Returns the patch for a new size. For a layer that is pinned on both sides, the offset at its end changes instead.
 */
function sizePatch({ node, parent, axis: dimension, measured }: SizeModeFieldProps, value: string | null): StylePatch {
  const axis = dimension === "width" ? "x" : "y";
  const typed = pxNumber(value ?? "");
  if (!isPinnedOnBothSides(node, dimension) || !measured || typed === null)
    return setSizeCss(node, parent, dimension, value);
  const { size, parentSize } = axisExtent(measured, axis);
  const position = constraintPosition(node.style, axis, size, parentSize);
  return constraintOffsets(node.style, axis, "both", position, typed, parentSize);
}

export function MinMaxFields({ node, onStyle }: StyleSectionProps) {
  const hasLimit = LIMITS.some(({ property }) => pxNumber(node.style[property] ?? "0") !== 0);
  const [isOpen, setOpen] = useState(hasLimit);
  if (!isOpen && !hasLimit) {
    return (
      <Button variant="plain" className="-ms-0.5 self-start text-sm" onClick={() => setOpen(true)}>
        + Min and max size
      </Button>
    );
  }
  return (
    <FieldPairs>
      {LIMITS.map((limit) => (
        <LengthField key={limit.property} {...limit} placeholder="–" node={node} onStyle={onStyle} />
      ))}
    </FieldPairs>
  );
}
