import { withCentering } from "../artboard";
import type { DesignNodeInput, DesignStyle } from "../types";
import { omitUndefined } from "../values";
import { parseStyleText } from "./style-text";
import type { Attributes } from "./tokenizer";

/** Parses the attributes that elements of all layer types share. */
export function layerFields(attributes: Attributes): DesignNodeInput & { readonly style: DesignStyle } {
  const to = attributes.get("data-link");
  return omitUndefined({
    id: attributes.get("data-node"),
    name: attributes.get("data-name") ?? attributes.get("aria-label"),
    // Use the same form as boards, because the differences between two versions of a page are applied to its board.
    style: withCentering(inlineStyle(attributes)),
    link: to ? omitUndefined({ to, transition: attributes.get("data-transition") }) : undefined,
  });
}

export function inlineStyle(attributes: Attributes): DesignStyle {
  const text = attributes.get("style");
  return text ? parseStyleText(text) : {};
}
