import { NumberField } from "../controls/number-fields";
import type { StyleSectionProps } from "./section-props";

interface LengthFieldProps extends StyleSectionProps {
  readonly label: string;
  readonly property: string;
  readonly placeholder: string;
  /** The start of the commit key; by default the property. */
  readonly keyName?: string;
}

/** The field of one CSS property whose value is a length that cannot be negative. */
export function LengthField({ node, onStyle, property, keyName = property, ...fieldProps }: LengthFieldProps) {
  return (
    <NumberField
      px
      bindable
      {...fieldProps}
      value={node.style[property]}
      onCommit={(value) => onStyle({ [property]: nonNegative(value) }, `${keyName}:${node.id}`)}
    />
  );
}

export function nonNegative(length: string | null): string | null {
  return length?.startsWith("-") ? "0px" : length;
}
