/* Writes the tokens as text for "Copy variables" and for code export. */
import { safeTokens } from "@shared/design/tokens/scoped-token-css";
import { modeSelector } from "@shared/design/tokens/token-blocks";
import { type TokenValues, tokenTables } from "./token-modes";
import { type TokenKind, tokenDisplayName, tokenKind, tokenToValue } from "./variables";

export type VariablesFormat = "css" | "json";

interface JsonVariable {
  readonly type: TokenKind;
  readonly value: unknown;
  readonly modes?: Readonly<Record<string, unknown>>;
}

export function variablesForCode(tokens: string, format: VariablesFormat): string {
  const tables = [...tokenTables(tokens).byMode].filter(([mode, values]) => !mode || values.size > 0);
  if (format === "css") {
    return tables
      .map(([mode, values]) => `${mode ? modeSelector(mode) : ":root"} {\n  ${declarations(values, "\n  ")}\n}\n`)
      .join("\n")
      .replace("{\n  \n}", "{\n}");
  }
  const variables = new Map<string, JsonVariable>();
  for (const [mode, values] of tables) {
    for (const [token, text] of values) {
      const [name, value] = [tokenDisplayName(token), tokenToValue(text)];
      const variable = variables.get(name) ?? { type: tokenKind(text), value };
      variables.set(name, mode ? { ...variable, modes: { ...variable.modes, [mode]: value } } : variable);
    }
  }
  return `${JSON.stringify(Object.fromEntries(variables), null, 2)}\n`;
}

/**
 * Returns one `:root` rule with the values of a mode. For the default mode and unknown modes, the text is returned
 * unchanged.
 */
export function modeAsRootCss(tokens: string, mode: string): string {
  const { modes, defaults, byMode } = tokenTables(tokens);
  if (!modes.includes(mode)) return tokens;
  return `:root { ${declarations(new Map([...defaults, ...(byMode.get(mode) ?? [])]), " ")} }`;
}

/** Returns compact rules for the modes. They contain only the given tokens, and only values that are safe in a page. */
export function modeRulesForTokens(tokens: string, names: ReadonlySet<string>): string {
  const rules = [...tokenTables(tokens).byMode].map(([mode, values]) => {
    const used = [...safeTokens(values)].flatMap(([name, value]) => (names.has(name) ? [`${name}:${value}`] : []));
    return mode && used.length > 0 ? `${modeSelector(mode)}{${used.join(";")}}` : "";
  });
  return rules.join("");
}

function declarations(values: TokenValues, separator: string): string {
  return [...values].map(([name, value]) => `${name}: ${value};`).join(separator);
}
