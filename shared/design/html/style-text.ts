import type { DesignStyle } from "../types";

/** Returns the text of a `style` attribute, not yet escaped. */
export function styleText(style: DesignStyle = {}): string {
  return Object.entries(style)
    .map(([name, value]) => `${name}: ${value};`)
    .join(" ");
}

/** Parses a `style` attribute. It validates nothing: pass the result through `normalizeStyle`. */
export function parseStyleText(text: string): DesignStyle {
  const entries = splitDeclarations(text).flatMap((declaration) => {
    const colon = declaration.indexOf(":");
    const name = declaration.slice(0, Math.max(0, colon)).trim().toLowerCase();
    const value = declaration
      .slice(colon + 1)
      .replace(/!important\s*$/i, "")
      .trim();
    return name && value ? [[name, value] as const] : [];
  });
  return Object.fromEntries(entries);
}

/** Splits at the semicolons outside quotes and parentheses. */
function splitDeclarations(text: string): string[] {
  const declarations: string[] = [];
  let start = 0;
  let depth = 0;
  let quote: string | undefined;
  for (const { 0: character, index } of text.matchAll(/["'();]/g)) {
    if (quote) quote = character === quote ? undefined : quote;
    else if (character === "(") depth++;
    else if (character === ")") depth = Math.max(0, depth - 1);
    else if (character !== ";") quote = character;
    else if (depth === 0) {
      declarations.push(text.slice(start, index));
      start = index + 1;
    }
  }
  return [...declarations, text.slice(start)];
}
