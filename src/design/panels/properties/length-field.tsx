import { NumberField } from "../controls/number-fields";
import type { StyleSectionProps } from "./section-props";

interface LengthFieldProps extends StyleSectionProps {
  readonly label: string;
  readonly property: string;
  readonly placeholder: string;
  /** The first part of the commit key; the default is the property. */
  readonly keyName?: string;
}

/** A field for a CSS property whose value is a non-negative length. */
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
