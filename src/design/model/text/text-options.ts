import { type ListStyle, listStyleOf } from "@shared/design/text-lines";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { clamp } from "@shared/values/clamp";
import { pxNumber } from "../css-values";
import type { Size } from "../geometry";
import { type StylePatch, setStyleEntries } from "../style-patch";

export type VerticalTextAlign = "top" | "middle" | "bottom";
export type TextCase = "none" | "upper" | "lower" | "title";
export type TextDecoration = "none" | "underline" | "strike";

const MAX_CLAMPED_LINES = 999;
const TEXT_TRANSFORMS = { none: null, upper: "uppercase", lower: "lowercase", title: "capitalize" } as const;

export function lineClampOf(style: DesignStyle): number | null {
  const lines = Number.parseInt(style["-webkit-line-clamp"] ?? "", 10);
  return lines > 0 ? lines : null;
}

/** Returns the patch that truncates a text after a number of lines. Null turns truncation off. */
export function lineClampCss(style: DesignStyle, lines: number | null): StylePatch {
  if (lines !== null) {
    return {
      display: "-webkit-box",
      "-webkit-box-orient": "vertical",
      "-webkit-line-clamp": String(clamp(Math.round(lines), 1, MAX_CLAMPED_LINES)),
      overflow: "hidden",
    };
  }
  return {
    "-webkit-line-clamp": null,
    "-webkit-box-orient": null,
    ...(style.display === "-webkit-box" && { display: null }),
    ...(lineClampOf(style) !== null && style.overflow === "hidden" && { overflow: null }),
  };
}

export function linesThatFit(style: DesignStyle, measured: Size | null): number {
  const fontSize = pxNumber(style["font-size"]) ?? 16;
  const written = style["line-height"] ?? "";
  const factor = (Number.parseFloat(written) || 1.2) / (written.endsWith("%") ? 100 : 1);
  const lineHeight = written.endsWith("px") ? Number.parseFloat(written) : factor * fontSize;
  return measured && lineHeight > 0 ? Math.max(1, Math.floor((measured.height + 1) / lineHeight)) : 1;
}

export function verticalTextAlignOf({ "align-content": align }: DesignStyle): VerticalTextAlign {
  if (align === "center") return "middle";
  return align === "end" || align === "flex-end" ? "bottom" : "top";
}

export function verticalTextAlignCss(align: VerticalTextAlign): StylePatch {
  return { "align-content": { top: null, middle: "center", bottom: "flex-end" }[align] };
}

export function setListStyle(node: DesignNode, list: ListStyle): DesignNode {
  if (list === "none") {
    const style = setStyleEntries(node.style, { "list-style-type": null, "padding-inline-start": null });
    return { ...node, style, ...(listStyleOf(node) !== "none" && { tag: "p" }) };
  }
  const style = setStyleEntries(node.style, {
    "list-style-type": list === "bullet" ? "disc" : "decimal",
    "padding-inline-start": node.style["padding-inline-start"] ?? "1.5em",
  });
  return { ...node, style, tag: list === "bullet" ? "ul" : "ol" };
}

export function textCaseOf(style: DesignStyle): TextCase {
  const cases = ["upper", "lower", "title"] as const;
  return cases.find((textCase) => TEXT_TRANSFORMS[textCase] === style["text-transform"]) ?? "none";
}

/** Returns the patch for a letter case. If the text would inherit another case, "none" has to be explicit. */
export function textCaseCss(textCase: TextCase, inherited: DesignStyle = {}): StylePatch {
  const isPlain = textCase === "none" && (inherited["text-transform"] ?? "none") !== "none";
  return { "text-transform": isPlain ? "none" : TEXT_TRANSFORMS[textCase] };
}

export function textDecorationOf(style: DesignStyle): TextDecoration {
  const value = style["text-decoration"] ?? style["text-decoration-line"] ?? "";
  if (value.includes("underline")) return "underline";
  return value.includes("line-through") ? "strike" : "none";
}

/** Returns the patch for a text decoration. A hand-written colour, thickness or line style is kept. */
export function textDecorationCss(style: DesignStyle, decoration: TextDecoration): StylePatch {
  const line = { none: null, underline: "underline", strike: "line-through" }[decoration];
  const rest = (style["text-decoration"] ?? "").replace(/(?<![\w-])(?:none|underline|line-through)(?![\w-])\s*/g, "");
  return { "text-decoration": line && `${line} ${rest}`.trim(), "text-decoration-line": null };
}
