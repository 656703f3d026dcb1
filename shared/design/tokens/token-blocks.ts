/*
 * Parsers for tokens.css. Nesting is ignored: a block inside another rule is read as if it stood alone. Only a `:root`
 * block inside a media query does not declare default values.
 */
import { MAX_TOKEN_MODES } from "../limits";

export interface TokenBlock {
  /** The block's mode: "" for `:root`, the id of a mode, or null for any other selector. */
  readonly mode: string | null;
  /**
   * The block's position in the text: the offset of the selector's first character, and the one after the closing
   * brace.
   */
  readonly start: number;
  readonly end: number;
  readonly bodyStart: number;
  readonly bodyEnd: number;
}

/** The id of the mode that restores the default values inside a board or frame with another mode. */
export const DEFAULT_TOKEN_MODE = "default";

const MODE_SELECTOR =
  /^(?::root)?\[\s*data-mode\s*=\s*(?!\s)(["']?)([a-z0-9\u0080-\uffff][a-z0-9\u0080-\uffff-]{0,31})\1\s*\]$/i;
/**
 * Matches a custom property and captures its name and value. A semicolon inside quotes, or after a backslash, does not
 * end the value. Strings must end where they do for browsers, or else a value could contain other declarations.
 */
export const DECLARATION =
  /(?<![\w\u0080-\uffff-])(--[\w\u0080-\uffff-]+)(?![\w\u0080-\uffff-])\s*:((?:[^;{}<"'\\]+|\\[^{}<]|"(?:[^"\\\n\r\f{}]|\\[^{}])*"|'(?:[^'\\\n\r\f{}]|\\[^{}])*'|["'\\])*)/g;

/** Replaces comments with spaces, so that the offsets of the remaining text do not change. */
export function blankComments(text: string): string {
  return text.replace(/\/\*[\s\S]*?(?:\*\/|$)/g, (comment) => " ".repeat(comment.length));
}

let cached: { readonly text: string; readonly blocks: readonly TokenBlock[] } | undefined;

/** Parses the blocks. The last result is cached, because the modes are read one after another. */
export function parseTokenBlocks(text: string): readonly TokenBlock[] {
  if (cached?.text !== text) cached = { text, blocks: findTokenBlocks(text) };
  return cached.blocks;
}

function findTokenBlocks(text: string): TokenBlock[] {
  const code = blankComments(text);
  const blocks: TokenBlock[] = [];
  /** For each open rule around `open`: whether it is a media query or inside one. */
  const conditions: boolean[] = [];
  let selectorStart = 0;
  let open: { selector: string; bodyStart: number } | null = null;
  for (const { 0: delimiter, index } of code.matchAll(/[{};]/g)) {
    if (delimiter === "{") {
      if (open) conditions.push(conditions.at(-1) === true || /^@media\b/i.test(open.selector));
      open = { selector: code.slice(selectorStart, index).trimStart(), bodyStart: index + 1 };
    } else if (delimiter === "}" && open) {
      const { selector, bodyStart } = open;
      const start = bodyStart - 1 - selector.length;
      const own = modeOfSelector(selector.trim());
      const mode = own === "" && conditions.at(-1) ? null : own;
      blocks.push({ mode, start, end: index + 1, bodyStart, bodyEnd: index });
      open = null;
    } else if (delimiter === "}") conditions.pop();
    selectorStart = index + 1;
  }
  return blocks;
}

export function modeSelector(mode: string): string {
  return `[data-mode="${mode}"]`;
}

function modeOfSelector(selector: string): string | null {
  return selector === ":root" ? "" : (MODE_SELECTOR.exec(selector)?.[2]?.toLowerCase() ?? null);
}

/** Returns the declarations by name. Of a name that is declared twice, the last value and position count. */
export function blockDeclarations(body: string): Map<string, string> {
  const declarations = new Map<string, string>();
  for (const [, name = "", value = ""] of blankComments(body).matchAll(DECLARATION)) {
    declarations.delete(name);
    declarations.set(name, value.trim());
  }
  return declarations;
}

/** Returns the ids of the declared modes, without the default mode. */
export function tokenModes(text: string): string[] {
  const modes = new Set(parseTokenBlocks(text).flatMap(({ mode }) => (mode ? [mode] : [])));
  return [...modes].slice(0, MAX_TOKEN_MODES);
}

/** Returns the declarations in the blocks of one mode; "" is the default mode. */
export function modeTokens(text: string, mode: string): Map<string, string> {
  const blocks = parseTokenBlocks(text).filter((block) => block.mode === mode);
  return blockDeclarations(blocks.map(({ bodyStart, bodyEnd }) => text.slice(bodyStart, bodyEnd)).join(";"));
}

/**
 * Returns all declarations outside the blocks of modes. Those of `:root` take precedence: a style sheet taken from a
 * website often declares its dark theme after them, under `.dark` or in a media query.
 */
export function rootTokens(text: string): Map<string, string> {
  const modeBlocks = parseTokenBlocks(text).filter(({ mode }) => mode);
  const rest = [...modeBlocks, null].map((block, index) => text.slice(modeBlocks[index - 1]?.end, block?.start));
  const root = modeTokens(text, "");
  // A key that is set again keeps its place, so the order is that of `:root`.
  return new Map([...root, ...blockDeclarations(rest.join(";")), ...root]);
}
