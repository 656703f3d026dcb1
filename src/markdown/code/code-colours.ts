import { useEffect, useReducer, useState } from "react";
import { createBoundedCache } from "@/lib/cache/bounded-cache";
import { useOnDemand } from "../use-on-demand";
import { type ColouredLines, type ColouredText, type Grammar, loadedGrammar, loadGrammar } from "./grammars";

/** Consecutive lines of code, with their line feeds, that are highlighted and rendered together. */
export interface CodeChunk {
  readonly text: string;
  /** Undefined until the chunk has been tokenised. */
  readonly colours?: readonly ColouredText[];
}

interface ColouredChunk extends ColouredLines {
  readonly text: string;
}

const LINES_OF_CHUNK = 20;
/** A chunk with this many characters ends early, because long lines take long to highlight. */
const LENGTH_OF_CHUNK = 2000;
const HIGHLIGHT_MAX_CODE = 100_000;
/** The highlighting time allowed per render. The remaining chunks follow in later renders. */
const BUDGET_MS = 6;
/**
 * If a chunk takes longer, the rest of the code stays plain. Some grammars need minutes for hostile code, such as
 * thousands of opening braces.
 */
const SLOW_CHUNK_MS = 1000;
/** Highlighted code is cached once it has been unchanged for this long. */
const HIGHLIGHT_STREAM_DELAY_MS = 250;

const HIGHLIGHT_CACHE_ENTRIES = 200;
const HIGHLIGHT_CACHE_CHARS = 4 * 1024 * 1024;
const settledCode = createBoundedCache<readonly ColouredChunk[]>({
  entries: HIGHLIGHT_CACHE_ENTRIES,
  totalWeight: HIGHLIGHT_CACHE_CHARS,
  weight: (_, key) => key.length,
});

/**
 * Splits code into chunks and highlights them once the grammar has loaded. While streaming, only the last chunk is
 * tokenised again.
 */
export function useCodeColours(code: string, language: string): readonly CodeChunk[] {
  const key = `${language}\n${code}`;
  const [colour] = useState(() => createHighlightCache(settledCode.get(key)));
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const isColoured = code.length <= HIGHLIGHT_MAX_CODE && language.trim() !== "";
  const grammar = useOnDemand(
    () => (isColoured ? loadedGrammar(language) : null),
    () => loadGrammar(language),
  );

  const chunks = codeChunks(code);
  const coloured = grammar ? colour(chunks, grammar) : [];
  const isUnfinished = grammar != null && coloured.length < chunks.length;

  useEffect(() => {
    if (!isUnfinished) return;
    const timer = setTimeout(rerender, 0);
    return () => clearTimeout(timer);
  });
  useEffect(() => {
    if (isUnfinished || coloured.length === 0) return;
    const timer = setTimeout(() => settledCode.set(key, coloured), HIGHLIGHT_STREAM_DELAY_MS);
    return () => clearTimeout(timer);
  }, [key, isUnfinished, coloured]);

  return chunks.map((text, index) => ({ text, colours: coloured[index]?.texts }));
}

/**
 * The grammars that have been used. The time of the first use does not count, because it includes compiling the
 * grammar.
 */
const compiled = new WeakSet<Grammar>();

/** Returns a function that tokenises from the first changed chunk until the time budget runs out. */
export function createHighlightCache(known: readonly ColouredChunk[] = []) {
  let coloured = known;
  let usedGrammar: Grammar | undefined;
  let isTooSlow = false;
  return (chunks: readonly string[], grammar: Grammar): readonly ColouredChunk[] => {
    if (usedGrammar && usedGrammar !== grammar) coloured = [];
    usedGrammar = grammar;
    const unchanged = chunks.findIndex((text, index) => coloured[index]?.text !== text);
    if (unchanged < 0 && coloured.length === chunks.length) return coloured;
    const next = coloured.slice(0, unchanged < 0 ? chunks.length : unchanged);
    const deadline = performance.now() + BUDGET_MS;
    for (const text of chunks.slice(next.length)) {
      const lines = text.replace(/\r?\n$/, "");
      const startedAt = performance.now();
      const plain = { texts: [{ text: lines }], state: undefined };
      next.push({ text, ...(isTooSlow ? plain : grammar(lines, next.at(-1)?.state)) });
      isTooSlow ||= compiled.has(grammar) && performance.now() - startedAt > SLOW_CHUNK_MS;
      compiled.add(grammar);
      if (performance.now() > deadline) break;
    }
    coloured = next;
    return coloured;
  };
}

function codeChunks(code: string): string[] {
  const chunks: string[] = [];
  let start = 0;
  let lineCount = 0;
  for (let end = code.indexOf("\n"); end >= 0; end = code.indexOf("\n", end + 1)) {
    lineCount += 1;
    if (lineCount < LINES_OF_CHUNK && end - start < LENGTH_OF_CHUNK) continue;
    chunks.push(code.slice(start, end + 1));
    start = end + 1;
    lineCount = 0;
  }
  chunks.push(code.slice(start));
  return chunks;
}
