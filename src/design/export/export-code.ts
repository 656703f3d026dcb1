/* Code export: layers of one board as source text. It is large, so load it with `import()`. */
import type { FontService } from "@shared/design/fonts/stylesheets";
import type { DesignNode } from "@shared/design/types";
import { knownFontLinks } from "../fonts/font-loader";
import { tokenTables } from "../model/tokens/token-modes";
import { modeAsRootCss } from "../model/tokens/tokens-for-code";
import type { CodeFormat } from "./code-formats";
import type { ExportOptions } from "./export-source";
import { htmlCode } from "./formats/html";
import { TEXT_DEFAULTS } from "./inherited-style";
import { prepareRoots, withBoardSize } from "./prepare-layers";

/** Exported code leaves this computer, so the local platform cannot serve its fonts. */
const PUBLIC_FONT_SERVICE: FontService = {
  fontStylesheetUrl: "https://fonts.googleapis.com",
  fontFilesUrl: "https://fonts.gstatic.com",
};

export function exportCode(format: CodeFormat, nodes: readonly DesignNode[], options: ExportOptions): string {
  const { tokens, board, inherit = TEXT_DEFAULTS, fontService = PUBLIC_FONT_SERVICE } = options;
  const isNative = format === "swiftui" || format === "compose";
  const mode = tokenTables(tokens).modes.find((declared) => declared === options.mode) ?? "";
  const effectiveTokens = modeAsRootCss(tokens, mode);
  const visible = nodes.filter(({ hidden }) => !hidden);
  const isWholeBoard = board && visible.length === 1 && !isNative;
  const sized = isWholeBoard ? visible.map((root) => withBoardSize(root, board)) : visible;
  const roots = prepareRoots(sized, inherit, { tokens, effectiveTokens, isNative });
  const source = { roots, tokens, mode, fontLinks: knownFontLinks(roots, tokens, fontService) };
  if (format !== "html") throw new Error(`The writer of ${format} is not built yet`);
  return htmlCode(source);
}
