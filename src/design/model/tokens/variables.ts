/* Variables: the tokens, classified by the type of their value. */
import { type TokenRow, tokenRows, toPlainLetters } from "./token-modes";

export type TokenKind = "boolean" | "string" | "number" | "color" | "other";

const KIND_PATTERNS: readonly (readonly [TokenKind, RegExp])[] = [
  ["boolean", /^(?:true|false)$/],
  ["string", /^(?:"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')$/s],
  ["number", /^-?(?:\d+(?:\.\d+)?|\.\d+)(?:px|rem|em|%|vh|vw|pt|deg|s|ms|fr)?$/],
  ["color", /^(?:#[\da-f]{3,8}|(?:rgba?|hsla?|(?:ok)?l(?:ab|ch)|color)\(.*\)|transparent|currentcolor)$/is],
  ["color", /^(?:black|white|red|green|blue|yellow|orange|purple|pink|gr[ae]y|cyan|magenta)$/i],
];

export function tokenKind(value: string): TokenKind {
  return KIND_PATTERNS.find(([, pattern]) => pattern.test(value.trim()))?.[0] ?? "other";
}

/**
 * Returns the variables to which a layer or field can be bound. Numbers that belong to text styles are not included.
 */
export function variablesOfKind(tokens: string, kind: TokenKind): TokenRow[] {
  return tokenRows(tokens).filter(
    ({ name, value }) => tokenKind(value) === kind && !(kind === "number" && name.startsWith("--text-")),
  );
}

export function unquoteToken(value: string): string {
  const text = value.trim();
  return /^(["']).*\1$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, "$1") : text;
}

/** Quotes a value that the user has entered for a text, because texts show only string tokens. */
export function quoteToken(value: string): string {
  return tokenKind(value) === "string" ? value : `"${value.replace(/["\\]/g, "\\$&")}"`;
}

export function parseBooleanToken(value: string | undefined): boolean | undefined {
  return value && tokenKind(value) === "boolean" ? value.trim() === "true" : undefined;
}

export function tokenToValue(value: string): string | number | boolean {
  const kind = tokenKind(value);
  if (kind === "string") return unquoteToken(value);
  if (kind === "number" && Number.isFinite(Number(value))) return Number(value);
  return parseBooleanToken(value) ?? value.trim();
}

export function tokenDisplayName(name: string): string {
  return name.replace(/^--/, "");
}

/** Converts a typed name to a variable's name: "Space MD" becomes "--space-md". Empty if no valid character remains. */
export function toVariableName(typed: string): string {
  const dashed = toPlainLetters(typed).replace(/[^\p{L}\p{M}\p{N}_-]+/gu, "-");
  const name = dashed.replace(/^-+|-+$/g, "").slice(0, 60);
  return name && `--${name}`;
}
