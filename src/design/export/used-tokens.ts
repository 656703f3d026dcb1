import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { TokenValues } from "../model/tokens/token-modes";

const REFERENCE = /var\(\s*(--[\w\u0080-\uffff-]+)/g;

/** Returns the tokens in the table that the trees use, directly or through another token. */
export function filterUsedTokens(tokens: TokenValues, trees: readonly DesignNode[]): TokenValues {
  const names = referencedTokens(trees, [tokens]);
  return new Map([...tokens].filter(([name]) => names.has(name)));
}

/**
 * Returns the names of all tokens to which the trees refer, including references in the values of tokens in any of the
 * tables.
 */
export function referencedTokens(trees: readonly DesignNode[], tables: readonly TokenValues[]): ReadonlySet<string> {
  const names = new Set<string>();
  const pending = [...referencesIn(trees)];
  for (let name = pending.pop(); name !== undefined; name = pending.pop()) {
    if (names.has(name)) continue;
    names.add(name);
    for (const table of tables) pending.push(...referencedNames(table.get(name) ?? ""));
  }
  return names;
}

function referencesIn(trees: readonly DesignNode[]): Set<string> {
  const names = new Set<string>();
  const addReferences = (value: string | undefined) => {
    if (value?.includes("var(")) for (const name of referencedNames(value)) names.add(name);
  };
  const addStyle = (style: DesignStyle = {}) => Object.values(style).forEach(addReferences);
  function visit({ style, spans = [], paths = [], children = [] }: DesignNode): void {
    addStyle(style);
    for (const span of spans) addStyle(span.style);
    for (const { fill, stroke } of paths) [fill, stroke].forEach(addReferences);
    children.forEach(visit);
  }
  trees.forEach(visit);
  return names;
}

function referencedNames(value: string): string[] {
  return Array.from(value.matchAll(REFERENCE), ([, name = ""]) => name);
}
