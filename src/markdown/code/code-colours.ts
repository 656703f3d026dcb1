import { useEffect, useReducer, useState } from "react";
import { createBoundedCache } from "@/lib/cache/bounded-cache";
import { useOnDemand } from "../use-on-demand";
import { type ColouredLines, type ColouredText, type Grammar, loadedGrammar, loadGrammar } from "./grammars";

/** Some lines of code that are coloured and drawn together, with their line feeds. */
export interface CodeChunk {
  readonly text: string;
  /** Missing until the lines have been read by the language's grammar. */
  readonly colours?: readonly ColouredText[];
}

interface ColouredChunk extends ColouredLines {
  readonly text: string;
}

const LINES_OF_CHUNK = 20;
const LONGEST_COLOURED_CODE = 100_000;
/** How long one drawing may spend on colours; the rest follows chunk by chunk. */
const BUDGET_MS = 6;
/** Code that has not changed for so long is kept for the next time it is shown. */
const SETTLED_AFTER_MS = 250;

const settledCode = createBoundedCache<readonly ColouredChunk[]>({
  entries: 200,
  totalWeight: 4 * 1024 * 1024,
  weight: (_, key) => key.length,
});

/** The code in chunks, coloured as soon as its grammar is there. Of growing code only the last chunk is read again. */
export function useCodeColours(code: string, language: string): readonly CodeChunk[] {
  const key = `${language}\n${code}`;
  const [colour] = useState(() => createColouring(settledCode.get(key)));
  const [, goOn] = useReducer((count: number) => count + 1, 0);
  const isColoured = code.length <= LONGEST_COLOURED_CODE && language.trim() !== "";
  const grammar = useOnDemand(
    () => (isColoured ? loadedGrammar(language) : null),
    () => loadGrammar(language),
  );

  const chunks = codeChunks(code);
  const coloured = grammar ? colour(chunks, grammar) : [];
  const isUnfinished = grammar != null && coloured.length < chunks.length;

  useEffect(() => {
    if (!isUnfinished) return;
    const timer = setTimeout(goOn, 0);
    return () => clearTimeout(timer);
  });
  useEffect(() => {
    if (isUnfinished || coloured.length === 0) return;
    const timer = setTimeout(() => settledCode.set(key, coloured), SETTLED_AFTER_MS);
    return () => clearTimeout(timer);
  }, [key, isUnfinished, coloured]);

  return chunks.map((text, index) => ({ text, colours: coloured[index]?.texts }));
}

/** Reads on from the first chunk that has changed, for as long as the budget lasts. */
function createColouring(known: readonly ColouredChunk[] = []) {
  let coloured = known;
  let usedGrammar: Grammar | undefined;
  return (chunks: readonly string[], grammar: Grammar): readonly ColouredChunk[] => {
    if (usedGrammar && usedGrammar !== grammar) coloured = [];
    usedGrammar = grammar;
    const unchanged = chunks.findIndex((text, index) => coloured[index]?.text !== text);
    if (unchanged < 0 && coloured.length === chunks.length) return coloured;
    const next = coloured.slice(0, unchanged < 0 ? chunks.length : unchanged);
    const deadline = performance.now() + BUDGET_MS;
    for (const text of chunks.slice(next.length)) {
      next.push({ text, ...grammar(text.replace(/\r?\n$/, ""), next.at(-1)?.state) });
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
    if (lineCount % LINES_OF_CHUNK > 0) continue;
    chunks.push(code.slice(start, end + 1));
    start = end + 1;
  }
  chunks.push(code.slice(start));
  return chunks;
}
