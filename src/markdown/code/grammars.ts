import type { GrammarState, HighlighterCore, ThemedToken } from "shiki/core";
import { snippetExtension } from "./code-languages";

/** A run of code in one colour. Without a colour, it inherits the text colour. */
export interface ColouredText {
  readonly text: string;
  readonly colour?: string;
}

/** Highlighted lines, and the tokeniser's state after them. */
export interface ColouredLines {
  readonly texts: readonly ColouredText[];
  readonly state: GrammarState | undefined;
}

export type Grammar = (lines: string, state?: GrammarState) => ColouredLines;

const THEME = "github-dark-default";
/** Longer lines stay plain. For some grammars, the time grows with the cube of the length. */
const MAX_LINE_LENGTH = 1000;
/**
 * Matches text for which the Markdown grammar takes several seconds per line. In such text, only short lines are
 * highlighted.
 */
const LONG_RUN = /`{100}|~{100}/;
/** After this time the rest of a line stays plain. It is generous because the first line also compiles the grammar. */
const LINE_TIME_LIMIT_MS = 5000;

/** Loaded grammars by fence tag; null for an unknown language. */
const grammars = new Map<string, Grammar | null>();
let highlighter: Promise<{ core: HighlighterCore; colours: ReadonlyMap<string, string> }> | undefined;

/** Returns undefined if the grammar is not loaded yet, and null for an unknown language. */
export function loadedGrammar(language: string): Grammar | null | undefined {
  return grammars.get(language);
}

/** Loads a grammar, and the highlighter on first use. It rejects when offline; the next call retries. */
export async function loadGrammar(language: string): Promise<Grammar | null> {
  const known = grammars.get(language);
  if (known !== undefined) return known;
  const languages = new Map(Object.entries((await import("shiki/langs")).bundledLanguages));
  const extension = snippetExtension(language);
  const name = [language.trim().toLowerCase(), extension === "svg" ? "xml" : extension].find((one) =>
    languages.has(one),
  );
  const definition = languages.get(name ?? "");
  if (!name || !definition) {
    grammars.set(language, null);
    return null;
  }
  highlighter ??= startHighlighter().catch((failure) => {
    highlighter = undefined;
    throw failure;
  });
  const { core, colours } = await highlighter;
  await core.loadLanguage(definition);
  const grammar: Grammar = (lines, state) => {
    const tokens = core.codeToTokensBase(lines, {
      lang: name,
      theme: THEME,
      grammarState: state,
      tokenizeMaxLineLength: LONG_RUN.test(lines) ? 100 : MAX_LINE_LENGTH,
      tokenizeTimeLimit: LINE_TIME_LIMIT_MS,
    });
    return { texts: mergeSameColourTokens(tokens, colours), state: core.getLastGrammarState(tokens) };
  };
  grammars.set(language, grammar);
  return grammar;
}

async function startHighlighter() {
  const [{ createHighlighterCore }, { createJavaScriptRegexEngine }, { default: dark }, { default: light }] =
    await Promise.all([
      import("shiki/core"),
      import("shiki/engine/javascript"),
      import("shiki/themes/github-dark-default.mjs"),
      import("shiki/themes/github-light-default.mjs"),
    ]);
  // This must come first, because the highlighter mutates the themes that it is given.
  const colours = pairThemeColours(dark, light);
  const core = await createHighlighterCore({
    themes: [dark],
    engine: createJavaScriptRegexEngine({ forgiving: true }),
  });
  return { core, colours };
}

interface Theme {
  readonly colors?: Readonly<Record<string, string>>;
  readonly tokenColors?: readonly { readonly settings: { readonly foreground?: string } }[];
}

/**
 * Maps each dark theme colour to a `light-dark()` pair. Both themes list the same rules in the same order, so code is
 * tokenised once, in dark, and the skin picks the variant. Plain text keeps the skin's own colour.
 */
function pairThemeColours(dark: Theme, light: Theme): ReadonlyMap<string, string> {
  const pairs = new Map<string, string>();
  for (const [index, { settings }] of (dark.tokenColors ?? []).entries()) {
    const colour = settings.foreground?.toLowerCase();
    // The light theme's comment grey has too little contrast on the skins' off-white backgrounds.
    const counterpart = light.tokenColors?.[index]?.settings.foreground?.replace("#6e7781", "#656d76");
    if (colour && counterpart && !pairs.has(colour)) pairs.set(colour, `light-dark(${counterpart}, ${colour})`);
  }
  pairs.delete(dark.colors?.["editor.foreground"]?.toLowerCase() ?? "");
  return pairs;
}

function mergeSameColourTokens(lines: readonly ThemedToken[][], colours: ReadonlyMap<string, string>): ColouredText[] {
  const texts: { text: string; colour?: string }[] = [];
  const add = (text: string, colour?: string) => {
    const last = texts.at(-1);
    if (last && (last.colour === colour || text.trim() === "")) last.text += text;
    else texts.push({ text, colour });
  };
  for (const [index, tokens] of lines.entries()) {
    if (index > 0) add("\n");
    for (const { content, color } of tokens) add(content, colours.get(color?.toLowerCase() ?? ""));
  }
  return texts;
}
