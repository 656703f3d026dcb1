import type { DesignStyle } from "@shared/design/types";
import { ChevronDown, Type } from "lucide-react";
import { applyTextStyle, createTextStyle, tokensOfSelection } from "../../actions/styles";
import { MIXED } from "../../model/mixed-style";
import type { StylePatch } from "../../model/style-patch";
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
  readonly style: DesignStyle;
  /** Whether the selected layers use different text styles. */
  readonly isMixed: boolean;
  readonly onStyle: (patch: StylePatch) => void;
}

export function TextStylePicker({ style, isMixed, onStyle }: TextStylePickerProps) {
  const session = useDesignSession();
  const tokens = useTokens();
  const followed = isMixed ? undefined : textStyleOfLayer(style);
  const followedName = textStylesOf(tokens).find(({ slug }) => slug === followed)?.name ?? "Deleted style";
  const shown = isMixed ? MIXED : followed ? followedName : "No text style";

  const detach: TokenMenuContent["detach"] = {
    title: "Detach style",
    detail: "Keep the look, stop following the style",
    run: () => onStyle(detachedTextStyle(style, tokensOfSelection(session))),
  };
  const content = (): TokenMenuContent => ({
    heading: LABEL,
    choices: textStylesOf(tokens).map(({ slug, name, values }) => ({
      id: slug,
      title: name,
      detail: textStyleSummary(values),
      selected: slug === followed,
    })),
    // Each layer loses the remains of its own former style, so a single patch does not suit all of them.
    onPick: (slug) => (isMixed ? applyTextStyle(session, slug) : onStyle(applyTextStylePatch(style, tokens, slug))),
    create: {
      action: "Create text style",
      detail: "From this text's font, size and spacing",
      label: "Style name",
      placeholder: "Heading",
      run: createTextStyle,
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
