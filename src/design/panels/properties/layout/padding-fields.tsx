import { Scan } from "lucide-react";
import { useState } from "react";
import { cssWords, pxNumber, pxText } from "../../../model/css-values";
import { paddingStyle, paddingValues } from "../../../model/layout/padding";
import { SIDES, type Side } from "../../../model/spacing/frame-spacing";
import { IconToggle } from "../../controls/choice-fields";
import { NumberField } from "../../controls/number-fields";
import { FieldPairs, Note } from "../section";
import type { StyleSectionProps } from "../section-props";

/** A field for the padding of one or more sides. It shows the first side's value and changes all of them. */
type PaddingField = readonly [label: string, shown: Side, ...others: Side[]];
const AXIS_FIELDS: readonly PaddingField[] = [
  ["↔", "left", "right"],
  ["↕", "top", "bottom"],
];
const SIDE_FIELDS: readonly PaddingField[] = [
  ["T", "top"],
  ["R", "right"],
  ["B", "bottom"],
  ["L", "left"],
];

export function PaddingSection(props: StyleSectionProps) {
  const { style } = props.node;
  const written = [...cssWords(style.padding), ...SIDES.flatMap((side) => style[`padding-${side}`] ?? [])];
  const isInPixels = written.every((value) => pxNumber(value) !== null);
  return isInPixels ? <PixelPaddingFields {...props} /> : <PaddingTextField {...props} />;
}

function PixelPaddingFields({ node, onStyle }: StyleSectionProps) {
  const [prefersSides, setPrefersSides] = useState(false);
  const [top, right, bottom, left] = paddingValues(node.style);
  const padding = { top, right, bottom, left };
  const isUneven = top !== bottom || left !== right;
  const showsSides = prefersSides || isUneven;

  function changePadding(sides: Partial<typeof padding>) {
    const next = { ...padding, ...sides };
    onStyle(paddingStyle([next.top, next.right, next.bottom, next.left]), `pad:${node.id}`);
  }

  function toggleSides() {
    if (isUneven) changePadding({ bottom: top, right: left });
    setPrefersSides(!showsSides);
  }

  function setSides(sides: readonly Side[], value: string | null) {
    // Keep the fields in place while a drag passes values at which the sides are equal.
    setPrefersSides(showsSides);
    changePadding(Object.fromEntries(sides.map((side) => [side, pxNumber(value ?? "") ?? 0])));
  }

  return (
    <fieldset aria-label="Padding" className="flex min-w-0 flex-col gap-1">
      <Note>Padding</Note>
      <div className="flex gap-1">
        <FieldPairs>
          {(showsSides ? SIDE_FIELDS : AXIS_FIELDS).map(([label, ...sides]) => (
            <NumberField
              key={label}
              px
              label={label}
              placeholder="0"
              value={padding[sides[0]] === 0 ? null : pxText(padding[sides[0]])}
              onCommit={(value) => setSides(sides, value)}
            />
          ))}
        </FieldPairs>
        <IconToggle
          label={showsSides ? "Padding by axis" : "Padding for each side"}
          icon={<Scan />}
          active={showsSides}
          onClick={toggleSides}
        />
      </div>
    </fieldset>
  );
}

/** A text field for padding with units other than pixels, which is kept as written. */
function PaddingTextField({ node: { id, style }, onStyle }: StyleSectionProps) {
  const sides = SIDES.map((side) => style[`padding-${side}`] ?? "0");
  function commit(text: string | null) {
    const words = cssWords(text ?? "").map((word) => (Number.isFinite(Number(word)) ? pxText(Number(word)) : word));
    onStyle({ ...paddingStyle([0, 0, 0, 0]), padding: words.join(" ") }, `pad:${id}`);
  }
  return (
    <NumberField
      label="Padding"
      bindable
      value={style.padding}
      placeholder={sides.map((side) => pxNumber(side) ?? side).join(" ")}
      onCommit={commit}
    />
  );
}
