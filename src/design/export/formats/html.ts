import { keyframesCss, usedAnimations } from "@shared/design/animations";
import { elementResetCss } from "@shared/design/element-reset";
import { safeTokens } from "@shared/design/tokens/scoped-token-css";
import { modeSelector } from "@shared/design/tokens/token-blocks";
import type { DesignNode } from "@shared/design/types";
import { escapeText } from "@shared/values/escape-html";
import { currentLanguage } from "@/lib/language/translate";
import { tokenTables } from "../../model/tokens/token-modes";
import { modeRulesForTokens } from "../../model/tokens/tokens-for-code";
import { htmlWriter } from "../markup/html";
import { referencedTokens } from "../used-tokens";

interface PageSource {
  readonly title: string;
  readonly roots: readonly DesignNode[];
  readonly tokens: string;
  /** The board's token mode; empty if the tokens do not declare it. */
  readonly mode: string;
  readonly fontLinks: string;
}

const write = htmlWriter();

/** Writes a standalone HTML file that looks the same in all browsers. */
export function htmlCode({ title, roots, tokens, mode, fontLinks }: PageSource): string {
  const css = [
    elementResetCss(),
    "button{cursor:pointer}",
    tokensCss(roots, tokens, mode),
    keyframesCss(usedAnimations(roots)),
  ].join("");
  const markup = roots.map((root) => write(root)).filter(Boolean);
  const body = markup.map((element) => (mode ? element.replace(/^<\w+/, `$& data-mode="${mode}"`) : element));
  const head = [
    "<!doctype html>", // Without this, browsers use older rules for the layout of lists and lines.
    `<html lang="${currentLanguage()}">`,
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeText(title)}</title>`,
    ...(fontLinks ? [fontLinks] : []),
    `<style>${css}</style>`,
  ];
  return `${[...head, ...body].join("\n")}\n`;
}

function tokensCss(roots: readonly DesignNode[], tokens: string, mode: string): string {
  const { defaults, byMode } = tokenTables(tokens);
  const names = referencedTokens(roots, [defaults, ...byMode.values()]);
  const used = Array.from(safeTokens(defaults)).filter(([name]) => names.has(name));
  if (used.length === 0) return "";
  // Declare the tokens again on the element that has the mode, so that tokens that refer to others use the mode's
  // values.
  const selector = mode ? `:root,${modeSelector(mode)}` : ":root";
  const declarations = used.map(([name, value]) => `${name}:${value}`);
  return `${selector}{${declarations.join(";")}}${modeRulesForTokens(tokens, names)}`;
}
