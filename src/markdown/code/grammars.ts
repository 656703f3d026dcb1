import type { GrammarState, HighlighterCore, ThemedToken } from "shiki/core";
import { snippetExtension } from "./code-languages";

/** A stretch of code in one colour; without a colour it is written in the text's own. */
export interface ColouredText {
  readonly text: string;
  readonly colour?: string;
}

/** The colours of some lines, and where the language stood after them. */
export interface ColouredLines {
  readonly texts: readonly ColouredText[];
  readonly state: GrammarState | undefined;
}

export type Grammar = (lines: string, state?: GrammarState) => ColouredLines;

const THEME = "github-dark-default";
const LONGEST_COLOURED_LINE = 2000;
/** What is left of a line after so long stays plain. A language's first line also waits for its patterns to be compiled. */
const LINE_TIME_LIMIT_MS = 5000;

/** By the name that a fence is opened with; null for languages that are not known. */
const grammars = new Map<string, Grammar | null>();
let highlighter: Promise<{ core: HighlighterCore; colours: ReadonlyMap<string, string> }> | undefined;

/** The grammar of a language, if it has been loaded. */
export function loadedGrammar(language: string): Grammar | null | undefined {
  return grammars.get(language);
}

/** Loads a grammar, and with the first one the highlighter. Fails without a connection; the next call tries again. */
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
      tokenizeMaxLineLength: LONGEST_COLOURED_LINE,
      tokenizeTimeLimit: LINE_TIME_LIMIT_MS,
    });
    return { texts: joinColours(tokens, colours), state: core.getLastGrammarState(tokens) };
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
  // First, because the highlighter changes the themes that it takes.
  const colours = pairColours(dark, light);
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
 * Both themes colour the same things in the same order, so code is read once, in dark, and each colour is written with
 * its light counterpart: the skin around the code picks one. The colour of plain text is left to the skin.
 */
function pairColours(dark: Theme, light: Theme): ReadonlyMap<string, string> {
  const pairs = new Map<string, string>();
  for (const [index, { settings }] of (dark.tokenColors ?? []).entries()) {
    const colour = settings.foreground?.toLowerCase();
    // The light theme's grey of comments is made for white, and too faint on the skins' paper.
    const counterpart = light.tokenColors?.[index]?.settings.foreground?.replace("#6e7781", "#656d76");
    if (colour && counterpart && !pairs.has(colour)) pairs.set(colour, `light-dark(${counterpart}, ${colour})`);
  }
  pairs.delete(dark.colors?.["editor.foreground"]?.toLowerCase() ?? "");
  return pairs;
}

/** Neighbours of one colour become one text. */
function joinColours(lines: readonly ThemedToken[][], colours: ReadonlyMap<string, string>): ColouredText[] {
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
