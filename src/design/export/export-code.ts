/* Exports layers of one board as source code. This module is large, so load it with `import()`. */
import { keyframesCss, usedAnimations } from "@shared/design/animations";
import { isGoogleFont } from "@shared/design/fonts/catalog";
import type { FontService } from "@shared/design/fonts/stylesheets";
import { fontUsage } from "@shared/design/fonts/usage";
import { safeTokens } from "@shared/design/tokens/scoped-token-css";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { knownFontLinks } from "../fonts/font-loader";
import { componentIndex } from "../model/components/component-graph";
import { resolveTokens } from "../model/tokens/references";
import { tokenTables } from "../model/tokens/token-modes";
import { modeAsRootCss } from "../model/tokens/tokens-for-code";
import type { CodeFormat } from "./code-formats";
import { calledComponentName, componentName } from "./component-name";
import { extractComponents } from "./components/extract-components";
import type { ComponentSource, ExportOptions } from "./export-source";
import { composeCode } from "./formats/compose";
import { htmlCode } from "./formats/html";
import { reactCode } from "./formats/react";
import { svelteCode } from "./formats/svelte";
import { swiftUiCode } from "./formats/swiftui";
import { vueCode } from "./formats/vue";
import { EXPORT_TEXT_DEFAULTS } from "./inherited-style";
import { withElementReset, withSmallText } from "./markup/elements";
import { inlineStyle } from "./markup/jsx";
import { tailwindClassAttribute } from "./markup/tailwind";
import { nativeKind, PAGE } from "./native/native-style";
import { withMeasuredBox, withMeasuredBoxes } from "./native/placed-layers";
import { fillingScreen, type PrepareOptions, prepareLayers, prepareRoots, withBoardSize } from "./prepare-layers";
import { filterUsedTokens } from "./used-tokens";

/**
 * The public font service. Exported code is used on other computers, which cannot load fonts from the local platform.
 */
const PUBLIC_FONT_SERVICE: FontService = {
  fontStylesheetUrl: "https://fonts.googleapis.com",
  fontFilesUrl: "https://fonts.gstatic.com",
};

/** Identifiers that the code around a component's layers already uses. */
const RESERVED_IDENTIFIERS = ["style", "modifier", "children", "navigate", "window", "is", "slot"];
/** Keywords and built-in names of Swift and Kotlin that are valid identifiers in JavaScript. */
const NATIVE_KEYWORDS =
  `as associatedtype body density deinit extension fileprivate fun func guard in init inout internal
  is nil null object open operator package precedencegroup repeat rethrows self struct subscript throws typealias val
  when where`.split(/\s+/);

export function exportCode(format: CodeFormat, nodes: readonly DesignNode[], options: ExportOptions): string {
  const { tokens, board, boxOf, inherit = EXPORT_TEXT_DEFAULTS, fontService = PUBLIC_FONT_SERVICE } = options;
  const isNative = format === "swiftui" || format === "compose";
  const mode = tokenTables(tokens).modes.find((declared) => declared === options.mode) ?? "";
  const prepareOptions = { tokens, isNative };
  const shown = nodes.filter(({ hidden }) => !hidden);
  const visible =
    isNative && boxOf
      ? shown.map((root) => withMeasuredBoxes(board ? root : withMeasuredBox(root, PAGE.frame, boxOf), boxOf))
      : shown;
  const isWholeBoard = board && visible.length === 1;
  const sized = isWholeBoard
    ? visible.map((root) => (isNative ? fillingScreen(root) : withBoardSize(root, board)))
    : visible;
  const roots = prepareRoots(sized, inherit, prepareOptions);
  if (format === "html")
    return htmlCode({
      title: options.name,
      roots,
      tokens,
      mode,
      fontLinks: knownFontLinks(roots, tokens, fontService),
    });

  const source = componentSource(format, roots, prepareOptions, options);
  switch (format) {
    case "vue":
      return vueCode(source);
    case "svelte":
      return svelteCode(source);
    case "tailwind":
      return reactCode(source, (style, added) => tailwindClassAttribute(style, added, source.tokens));
    case "react":
      return reactCode(source, inlineStyle);
    case "swiftui":
      return swiftUiCode(source) + fontNote(roots, tokens);
    case "compose":
      return composeCode(source) + fontNote(roots, tokens);
  }
}

function componentSource(
  format: CodeFormat,
  roots: readonly DesignNode[],
  prepareOptions: PrepareOptions,
  { name, tokens, mode = "", mains, boards = [], fontService = PUBLIC_FONT_SERVICE }: ExportOptions,
): ComponentSource {
  const { isNative } = prepareOptions;
  const resetElement = (layer: DesignNode) => {
    if (isNative) return layer;
    return format === "tailwind" ? withSmallText(layer) : withElementReset(layer);
  };
  const defaults = safeTokens(tokenTables(modeAsRootCss(tokens, mode)).defaults);
  const pageName = componentName(format, name);
  const hasSharedFiles = format === "vue" || format === "svelte";
  const boardsWithInstances = hasSharedFiles ? boards.filter((board) => componentIndex(board).refs.size > 0) : [];
  const { roots: layers, definitions } = mains
    ? extractComponents(roots.map(resetElement), {
        mains,
        prepare: (main) => prepareLayers([main], prepareOptions).map(resetElement)[0] ?? main,
        nameOf: (main, isTaken) =>
          calledComponentName(format, main.name, (taken) => taken === pageName || isTaken(taken)),
        reserved: isNative ? [...RESERVED_IDENTIFIERS, ...NATIVE_KEYWORDS] : RESERVED_IDENTIFIERS,
        ...(isNative && { nativeKind: nativeKind(defaults) }),
        rootStyle: format === "vue" || isNative ? undefined : "style",
        boards: prepareLayers(boardsWithInstances, prepareOptions).map(resetElement),
      })
    : { roots: roots.map(resetElement), definitions: [] };

  const everything = [...roots, ...definitions.flatMap(({ variants }) => variants.map(({ root }) => root))];
  const declaredOn = ({ style }: DesignNode, users: readonly DesignNode[]): DesignStyle => {
    const used = filterUsedTokens(defaults, users);
    // If the root layer sets one of these tokens itself, resolve all references between them. Tokens that refer to it
    // would otherwise use the layer's value.
    const isChanged = Object.keys(style).some((name) => used.has(name));
    return Object.fromEntries(
      Array.from(used, ([name, value]) => [name, isChanged ? resolveTokens(value, defaults) : value]),
    );
  };
  return {
    name: pageName,
    roots: isNative
      ? layers
      : layers.map((layer, index) => {
          // With several roots, each one declares only the tokens that it uses. Search `roots` for them, because the
          // instances in `layers` may have been replaced by calls.
          const users = layers.length > 1 ? roots.slice(index, index + 1) : everything;
          return { ...layer, style: { ...declaredOn(layer, users), ...layer.style } };
        }),
    definitions,
    tokens: defaults,
    keyframes: keyframesCss(usedAnimations(everything)),
    fontLinks: knownFontLinks(everything, tokens, fontService),
  };
}

function fontNote(roots: readonly DesignNode[], tokens: string): string {
  const families = fontUsage(roots, tokens).flatMap(({ name }) => (isGoogleFont(name) ? [name] : []));
  if (families.length === 0) return "";
  return `\n// Fonts from Google Fonts (https://fonts.google.com): add ${families.join(", ")} to the app's font files.\n`;
}
