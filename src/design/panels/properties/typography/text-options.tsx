import { DEFAULT_FONT_STACK } from "@shared/design/fonts/usage";
import { listStyleOf, PARAGRAPH_SPACING_VAR } from "@shared/design/text-lines";
import type { DesignStyle } from "@shared/design/types";
import {
  CaseLower,
  CaseSensitive,
  CaseUpper,
  ChevronRight,
  List,
  ListOrdered,
  Minus,
  MoveHorizontal,
  MoveVertical,
  Square,
  Strikethrough,
  Underline,
} from "lucide-react";
import { useState } from "react";
import { classNames } from "@/ui/class-names";
import { measureLayer, type TextLook } from "../../../canvas/measure";
import { useFontFeatures } from "../../../fonts/use-font-features";
import { pxNumber } from "../../../model/css-values";
import { type TextSizing, textSizingCss, textSizingOf } from "../../../model/layout/size-modes";
import { MIXED } from "../../../model/mixed-style";
import type { StylePatch } from "../../../model/style-patch";
import { FONT_FEATURES, fontFeatureCss, fontFeatureOn } from "../../../model/text/font-features";
import {
  lineClampCss,
  lineClampOf,
  linesThatFit,
  setListStyle,
  textCaseCss,
  textCaseOf,
  textDecorationCss,
  textDecorationOf,
} from "../../../model/text/text-options";
import { SwitchRow } from "../../controls/choice-fields";
import { NumberField } from "../../controls/number-fields";
import { FieldPairs } from "../section";
import type { LayerSectionProps } from "../section-props";
import { IconChoice } from "./icon-choice";

export interface TextControlProps {
  /** The layer's style, overridden by the formatting of its selected text. */
  readonly style: DesignStyle;
  /** The computed typography, shown where `style` has no value; null while the layer is not rendered. */
  readonly look: TextLook | null;
  /** Changes the style. Changes with the same `name` that follow each other quickly form one undo step. */
  readonly setStyle: (patch: StylePatch, name: string) => void;
}

interface TextOptionsProps extends TextControlProps, Pick<LayerSectionProps, "node" | "parent" | "onNode"> {
  readonly boardId: string;
  readonly multi: boolean;
}

const SIZINGS = [
  ["auto-width", "Auto width: one line, as wide as the words", MoveHorizontal],
  ["auto-height", "Auto height: a set width, as tall as the words", MoveVertical],
  ["fixed", "Fixed size", Square],
] as const;

const CASES = [
  ["none", "As typed", Minus],
  ["upper", "Uppercase", CaseUpper],
  ["lower", "Lowercase", CaseLower],
  ["title", "Title Case", CaseSensitive],
] as const;

const DECORATIONS = [
  ["none", "No decoration", Minus],
  ["underline", "Underline", Underline],
  ["strike", "Strikethrough", Strikethrough],
] as const;

const LISTS = [
  ["none", "No list", Minus],
  ["bullet", "Bulleted list (each line a point)", List],
  ["number", "Numbered list", ListOrdered],
] as const;

export function TextOptionsSection(props: TextOptionsProps) {
  const { boardId, node, parent, multi, style, look, setStyle, onNode } = props;
  const lines = lineClampOf(style);
  const shown = { ...look?.layer, ...style };
  const measureText = () => measureLayer(boardId, node.id);
  const setLineClamp = (count: number | null) => setStyle(lineClampCss(style, count), "truncate");

  function setSizing(sizing: TextSizing) {
    const measured = measureText();
    if (measured) setStyle(textSizingCss(node, parent, sizing, measured), "resize");
  }

  return (
    <>
      {!multi && !node.hidden && (
        <IconChoice label="Text sizing" choices={SIZINGS} value={textSizingOf(node, parent)} onChange={setSizing} />
      )}
      <FieldPairs>
        <IconChoice
          label="Case"
          choices={CASES}
          value={textCaseOf(shown)}
          isMixed={shown["text-transform"] === MIXED}
          onChange={(value) => setStyle(textCaseCss(value, look?.parent), "case")}
        />
        <IconChoice
          label="Decoration"
          choices={DECORATIONS}
          value={textDecorationOf(style)}
          isMixed={style["text-decoration"] === MIXED}
          onChange={(value) => setStyle(textDecorationCss(style, value), "deco")}
        />
        {!multi && (
          <IconChoice
            label="List"
            choices={LISTS}
            value={listStyleOf(node)}
            onChange={(list) => onNode((layer) => setListStyle(layer, list), `list:${node.id}`)}
          />
        )}
        <NumberField
          label="¶"
          placeholder="0"
          px
          value={style[PARAGRAPH_SPACING_VAR]}
          onCommit={(value) =>
            setStyle({ [PARAGRAPH_SPACING_VAR]: pxNumber(value ?? "") === 0 ? null : value }, "para")
          }
        />
      </FieldPairs>
      <SwitchRow
        label="Truncate with …"
        detail={style["-webkit-line-clamp"] === MIXED ? MIXED : undefined}
        checked={lines !== null}
        onChange={(isOn) => setLineClamp(isOn ? linesThatFit(shown, measureText()) : null)}
      />
      {lines !== null && (
        <NumberField
          label="Lines"
          placeholder="1"
          value={String(lines)}
          onCommit={(value) => setLineClamp(Number.parseInt(value ?? "", 10) || 1)}
        />
      )}
      <FontFeatures style={style} look={look} setStyle={setStyle} />
    </>
  );
}

function FontFeatures(props: TextControlProps) {
  const [isOpen, setOpen] = useState(() => FONT_FEATURES.some((feature) => fontFeatureOn(props.style, feature)));
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        className="flex h-6 items-center gap-1 rounded-xs text-ink-secondary text-sm transition-colors hover:text-ink"
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight className={classNames("size-3 transition-transform", isOpen && "rotate-90")} />
        Font features
      </button>
      {isOpen && <FeatureSwitches {...props} />}
    </>
  );
}

function FeatureSwitches({ style, setStyle }: TextControlProps) {
  const offered = useFontFeatures(style["font-family"] ?? DEFAULT_FONT_STACK);
  const shown = FONT_FEATURES.filter((feature) => (offered?.has(feature.id) ?? true) || fontFeatureOn(style, feature));
  return shown.map((feature) => (
    <SwitchRow
      key={feature.id}
      label={feature.label}
      detail={style[feature.property] === MIXED ? MIXED : `OpenType ${feature.tag}, when the font has it`}
      checked={fontFeatureOn(style, feature)}
      onChange={(isOn) => setStyle(fontFeatureCss(style, feature, isOn), `feature:${feature.id}`)}
    />
  ));
}
