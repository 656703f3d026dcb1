import { DEFAULT_TOKEN_MODE, modeTokens, rootTokens, tokenModes } from "@shared/design/tokens/token-blocks";
import { optionLabel } from "../css-values";

export type TokenValues = ReadonlyMap<string, string>;
export type TokenLookup = Pick<TokenValues, "get">;

export interface TokenRow {
  readonly name: string;
  readonly value: string;
  /** Whether the mode does not declare the token, and therefore uses the default value. */
  readonly inherited: boolean;
}

export interface TokenTables {
  readonly modes: readonly string[];
  /** The tokens that each mode declares itself. The key "" is the default mode, declared in `:root` blocks. */
  readonly byMode: ReadonlyMap<string, TokenValues>;
  /** The values that the canvas uses by default, including declarations under other selectors. */
  readonly defaults: TokenValues;
}

let cached: { readonly text: string; readonly tables: TokenTables } | undefined;

/** Parses the tokens. The last result is cached, because every field of the inspector and every commit needs it. */
export function tokenTables(text: string): TokenTables {
  if (cached?.text !== text) {
    const modes = tokenModes(text);
    const byMode = new Map(["", ...modes].map((mode) => [mode, modeTokens(text, mode)]));
    cached = { text, tables: { modes, byMode, defaults: rootTokens(text) } };
  }
  return cached.tables;
}

/** Returns the tokens of a mode: first the root tokens in their order, then those that only the mode declares. */
export function tokenValues(text: string, mode = ""): TokenValues {
  const { byMode } = tokenTables(text);
  const root = byMode.get("") ?? new Map();
  return mode ? new Map([...root, ...(byMode.get(mode) ?? [])]) : root;
}

export function tokenRows(text: string, mode = ""): TokenRow[] {
  const own = tokenTables(text).byMode.get(mode);
  return [...tokenValues(text, mode)].map(([name, value]) => ({ name, value, inherited: !own?.has(name) }));
}

export function modeLabel(mode: string): string {
  return mode ? optionLabel(mode) : "Default";
}

/** Converts a typed name to a mode id; empty if the name is not allowed. */
export function modeSlug(name: string): string {
  const slug = slugOf(name, 32);
  return slug === DEFAULT_TOKEN_MODE ? "" : slug;
}

export function slugOf(name: string, maxLength: number): string {
  const dashed = toPlainLetters(name).replace(/[^\p{L}\p{M}\p{N}]+/gu, "-");
  return dashed.replace(/^-|-$/g, "").slice(0, maxLength);
}

/** Returns the name in lower case, with Latin letters without accents: "Größe É" becomes "grosse e". */
export function toPlainLetters(name: string): string {
  // In upper case, "ß" is "SS".
  const decomposed = name.toUpperCase().toLowerCase().normalize("NFKD");
  return decomposed.replace(/(?<=[a-z])\p{M}+/gu, "").normalize("NFC");
}
