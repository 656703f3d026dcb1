import { safeStyleValue } from "@shared/design/style";
import type { ComponentProps } from "react";
import { Swatch } from "../controls/field-box";
import { useResolvedValue } from "./use-tokens";

/**
 * A swatch for a value that may refer to tokens. tokens.css is untrusted, so the resolved value is validated like a
 * style.
 */
export function ResolvedSwatch({ color, ...swatchProps }: ComponentProps<typeof Swatch>) {
  const resolved = useResolvedValue(color);
  return <Swatch color={resolved === color ? color : (safeStyleValue(resolved) ?? "")} {...swatchProps} />;
}
