import { DEFAULT_TOKEN_MODE, modeTokens, rootTokens, tokenModes } from "@shared/design/tokens/token-blocks";
import { optionLabel } from "../css-values";

export type TokenValues = ReadonlyMap<string, string>;

export interface TokenRow {
  readonly name: string;
  readonly value: string;
  /** The mode does not declare the token and shows the default value. */
  readonly inherited: boolean;
}

export interface TokenTables {
  readonly modes: readonly string[];
  /** What each mode declares itself; "" is the `:root` blocks. */
  readonly byMode: ReadonlyMap<string, TokenValues>;
  /** What the canvas uses by default, which includes declarations under other selectors. */
  readonly defaults: TokenValues;
}

let cached: { readonly text: string; readonly tables: TokenTables } | undefined;

/** Cached for the last text, because every field of the inspector and every commit reads it. */
export function tokenTables(text: string): TokenTables {
  if (cached?.text !== text) {
    const modes = tokenModes(text);
    const byMode = new Map(["", ...modes].map((mode) => [mode, modeTokens(text, mode)]));
    cached = { text, tables: { modes, byMode, defaults: rootTokens(text) } };
  }
  return cached.tables;
}

/** The root tokens in their order, then those that only the mode declares. */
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

/** The id for a typed name; empty if the name is refused. */
export function modeSlug(name: string): string {
  const slug = slugOf(name, 32);
  return slug === DEFAULT_TOKEN_MODE ? "" : slug;
}

export function slugOf(name: string, maxLength: number): string {
  const dashed = name.toLowerCase().replace(/[^a-z0-9]+/g, "-");
  return dashed.replace(/^-|-$/g, "").slice(0, maxLength);
}
