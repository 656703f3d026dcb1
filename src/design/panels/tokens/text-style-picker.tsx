import type { DesignNode, DesignStyle } from "@shared/design/types";
import { ChevronDown, Type } from "lucide-react";
import { applyTextStyle, createTextStyle, detachTextStyles, tokensOfSelection } from "../../actions/styles";
import { MIXED } from "../../model/mixed-style";
import type { StylePatch } from "../../model/style-patch";
import { textRangeStore } from "../../model/text/text-range";
import {
  applyTextStylePatch,
  detachedTextStyle,
  textStyleOfLayer,
  textStyleSummary,
  textStylesOf,
} from "../../model/tokens/text-styles";
import { useDesignSession } from "../../session-context";
import { FIELD_BOX } from "../controls/field-box";
import { TokenMenu, type TokenMenuContent } from "./token-menu";
import { useTokens } from "./use-tokens";

const LABEL = "Text styles";

interface TextStylePickerProps {
  /** The common style of the selected layers, or the style of the selected words. */
  readonly style: DesignStyle;
  /** The selected layers. Each may follow another text style. */
  readonly nodes: readonly DesignNode[];
  readonly onStyle: (patch: StylePatch) => void;
}

export function TextStylePicker({ style, nodes, onStyle }: TextStylePickerProps) {
  const session = useDesignSession();
  const tokens = useTokens();
  // Each layer can override other parts of its text style, so a single patch does not suit all of them.
  const isMulti = nodes.length > 1;
  const slugs = new Set((isMulti ? nodes.map((layer) => layer.style) : [style]).map(textStyleOfLayer));
  const isMixed = slugs.size > 1;
  const followed = isMixed ? undefined : [...slugs][0];
  const followedName = textStylesOf(tokens).find(({ slug }) => slug === followed)?.name ?? "Deleted style";
  const shown = isMixed ? MIXED : followed ? followedName : "No text style";

  const detach: TokenMenuContent["detach"] = {
    title: "Detach style",
    detail: "Keep the look, stop following the style",
    run: () => (isMulti ? detachTextStyles(session) : onStyle(detachedTextStyle(style, tokensOfSelection(session)))),
  };
  const content = (): TokenMenuContent => ({
    heading: LABEL,
    choices: textStylesOf(tokens).map(({ slug, name, values }) => ({
      id: slug,
      title: name,
      detail: textStyleSummary(values),
      selected: slug === followed,
    })),
    onPick: (slug) => (isMulti ? applyTextStyle(session, slug) : onStyle(applyTextStylePatch(style, tokens, slug))),
    create: {
      action: "Create text style",
      detail: "From this text's font, size and spacing",
      label: "Style name",
      placeholder: "Heading",
      run(current, name) {
        textRangeStore.get()?.finish(); // save the text first: the style is created from the saved layer
        createTextStyle(current, name);
      },
    },
    detach: followed ? detach : undefined,
  });

  return (
    <TokenMenu label={LABEL} content={content}>
      {(trigger) => (
        <button type="button" className={FIELD_BOX} {...trigger}>
          <Type className={followed ? "size-3.5 text-accent-text" : "size-3.5 text-ink-secondary"} />
          <span className="me-auto truncate">{shown}</span>
          <ChevronDown className="size-3 text-ink-tertiary" />
        </button>
      )}
    </TokenMenu>
  );
}
