import { safeStyleValue } from "@shared/design/style";
import type { ComponentProps } from "react";
import { Swatch } from "../controls/field-box";
import { useResolvedValue } from "./use-tokens";

/** A swatch of a value that may refer to tokens. tokens.css is outside input, so the result is checked like a style. */
export function ResolvedSwatch({ color, ...swatchProps }: ComponentProps<typeof Swatch>) {
  const resolved = useResolvedValue(color);
  return <Swatch color={resolved === color ? color : (safeStyleValue(resolved) ?? "")} {...swatchProps} />;
}
