import { fontFamilies, fontStack } from "@shared/design/fonts/catalog";
import { MAX_TEXT } from "@shared/design/limits";
import { withRuns, withText } from "@shared/design/span-editing";
import { safeStyleValue } from "@shared/design/style";
import { PARAGRAPH_SPACING_VAR } from "@shared/design/text-lines";
import type { DesignNode } from "@shared/design/types";
import { clamp } from "@shared/values/clamp";
import {
  AlignCenter,
  AlignLeft,
  AlignRight,
  AlignVerticalJustifyCenter,
  AlignVerticalJustifyEnd,
  AlignVerticalJustifyStart,
} from "lucide-react";
import { useRef, useSyncExternalStore } from "react";
import { Button } from "@/ui";
import { makeRoomForText } from "../../../actions/edit-text";
import { isFontMissing } from "../../../fonts/font-loader";
import { pxNumber } from "../../../model/css-values";
import { MIXED, withoutMixed } from "../../../model/mixed-style";
import type { StylePatch } from "../../../model/style-patch";
import { truncateText } from "../../../model/text/run-edits";
import { verticalTextAlignCss, verticalTextAlignOf } from "../../../model/text/text-options";
import { splitWordStyle, textRangeStore } from "../../../model/text/text-range";
import { detachedTextStyle, WEIGHT_OPTIONS } from "../../../model/tokens/text-styles";
import { useDesignSession } from "../../../session-context";
import { DropdownField } from "../../controls/choice-fields";
import { ColorField } from "../../controls/color-field";
import { NumberField } from "../../controls/number-fields";
import { TextStylePicker } from "../../tokens/text-style-picker";
import { useTokenValues } from "../../tokens/use-tokens";
import { FieldPairs, Note, Section } from "../section";
import type { LayerSectionProps, MultiSectionProps } from "../section-props";
import { useTextLook } from "../use-measured-layer";
import { FontPicker } from "./font-picker";
import { IconChoice } from "./icon-choice";
import { type TextControlProps, TextOptionsSection } from "./text-options";

const WEIGHT_KEYWORDS: Readonly<Record<string, string>> = { normal: "400", bold: "700" };

const ALIGNMENTS = [
  ["left", "Align left", AlignLeft],
  ["center", "Align center", AlignCenter],
  ["right", "Align right", AlignRight],
] as const;

const VERTICAL_ALIGNMENTS = [
  ["top", "Top", AlignVerticalJustifyStart],
  ["middle", "Middle", AlignVerticalJustifyCenter],
  ["bottom", "Bottom", AlignVerticalJustifyEnd],
] as const;

export function MultiTypographySection(props: MultiSectionProps) {
  return <TypographySection {...props} parent={undefined} />;
}

/**
 * The typography controls. While part of the layer's text is selected on the canvas, they show its formatting, and
 * changes apply to that part where possible.
 */
export function TypographySection(props: LayerSectionProps & Partial<Pick<MultiSectionProps, "nodes">>) {
  const { board, node, nodes = [node], parent, onStyle, onNode } = props;
  const multi = nodes.length > 1;
  const tokenValues = useTokenValues();
  const look = useTextLook(props, nodes);
  const selectedWords = useSyncExternalStore(textRangeStore.subscribe, textRangeStore.get);
  const range = !multi && selectedWords?.node === node.id ? selectedWords : null;

  function setStyle(change: StylePatch, name: string) {
    const patch = withoutMixed(change);
    if (!Object.entries(patch).every(([property, value]) => !value || isValidValue(property, value))) return;
    const { words, layer } = range ? splitWordStyle(patch) : { words: {}, layer: patch };
    if (Object.keys(words).length > 0) range?.apply(words);
    if (Object.keys(layer).length > 0) onStyle(layer, `${name}:${node.id}`);
  }

  /**
   * Applies a text style to the layer or the selected words. For words, leaves out the line height: it would apply to
   * the whole layer.
   */
  function setTextStyle(patch: StylePatch) {
    setStyle(range?.isPartial ? splitWordStyle(patch).words : patch, "text-style");
  }

  const style = { ...node.style, ...range?.look };
  const controls = { style: { ...style, ...detachedTextStyle(style, tokenValues) }, look, setStyle };
  return (
    // This must be focusable, so that a press between the controls keeps the focus inside the zone.
    <div data-text-range-zone="" tabIndex={-1} className="border-b outline-none last:border-b-0">
      <Section title={range ? "Typography · selected words" : "Typography"}>
        {!multi && <Words board={board} node={node} onNode={onNode} />}
        <TextStylePicker style={style} nodes={nodes} onStyle={setTextStyle} />
        <FontControls {...controls} />
        <TextOptionsSection
          {...controls}
          boardId={board.id}
          node={node}
          parent={parent}
          multi={multi}
          onNode={onNode}
        />
      </Section>
    </div>
  );
}

function isValidValue(property: string, value: string): boolean {
  const usedAs = property === PARAGRAPH_SPACING_VAR ? "margin-top" : property;
  return safeStyleValue(value) !== undefined && CSS.supports(usedAs, value);
}

function Words({ board, node, onNode }: Pick<LayerSectionProps, "board" | "node" | "onNode">) {
  const session = useDesignSession();
  const text = node.text ?? "";
  /** The layer and its text when the field got the focus. A click on another layer changes `node` before the blur. */
  const focused = useRef({ layer: { board: board.id, node: node.id }, text });
  const clearSpans = (layer: DesignNode) => withRuns(layer, [{ text: layer.text ?? "" }]);
  return (
    <>
      <textarea
        aria-label="Text"
        dir="auto"
        rows={clamp(Math.ceil(text.length / 30), 2, 5)}
        maxLength={MAX_TEXT}
        value={text}
        className="resize-y rounded-sm bg-raised px-2 py-1.5 text-sm outline-focus -outline-offset-1 focus:outline-2"
        onFocus={() => {
          focused.current = { layer: { board: board.id, node: node.id }, text };
        }}
        onBlur={() => makeRoomForText(session, focused.current.layer, focused.current.text)}
        onChange={({ target }) => onNode((layer) => withText(layer, truncateText(target.value)), `text:${node.id}`)}
      />
      {node.spans && (
        <div className="flex items-center justify-between gap-2">
          <Note>Some words have their own style.</Note>
          <Button variant="plain" onClick={() => onNode(clearSpans, `spans:${node.id}`)}>
            Clear
          </Button>
        </div>
      )}
    </>
  );
}

function FontControls({ style, look, setStyle }: TextControlProps) {
  const weight = style["font-weight"] ?? look?.layer["font-weight"] ?? "400";
  const align = style["text-align"] ?? look?.layer["text-align"];
  // A text without an alignment of its own follows its frame's, so it needs one unless the frame is left-aligned.
  const inherited = look?.parent["text-align"];
  const left = inherited !== MIXED && alignmentOf(inherited) === "left" ? null : "left";
  const bindingProps = (property: string, name: string) => ({
    value: style[property],
    onCommit: (value: string | null) => setStyle({ [property]: value }, name),
  });
  const [font = ""] = fontFamilies(style["font-family"]);
  const lineHeight = look?.layer["line-height"] ?? "normal";

  function setFont(name: string) {
    const spacing = style["letter-spacing"] ?? "";
    // Imported texts have tighter letters to make room for the fallback of a missing font. No other font needs that.
    const isTight = spacing === MIXED || Number.parseFloat(spacing) < 0;
    const isForFallback = isTight && font !== MIXED && isFontMissing(font);
    setStyle({ "font-family": fontStack(name) || null, ...(isForFallback && { "letter-spacing": null }) }, "font");
  }

  return (
    <>
      <FontPicker value={font} onCommit={setFont} />
      <FieldPairs>
        <DropdownField
          label="Weight"
          value={WEIGHT_KEYWORDS[weight] ?? weight}
          options={WEIGHT_OPTIONS}
          onChange={(value) => setStyle({ "font-weight": value }, "fw")}
        />
        <NumberField
          bindable
          label="Size"
          placeholder={shownPx(look?.layer["font-size"]) ?? "16"}
          px
          {...bindingProps("font-size", "fs")}
        />
        <NumberField
          bindable
          label="Line"
          placeholder={lineHeight === "normal" ? "Auto" : lineHeight}
          {...bindingProps("line-height", "lh")}
        />
        <NumberField
          bindable
          label="Track"
          placeholder={shownPx(look?.layer["letter-spacing"]) ?? "0"}
          px
          {...bindingProps("letter-spacing", "ls")}
        />
        <IconChoice
          label="Text alignment"
          choices={ALIGNMENTS}
          value={alignmentOf(align)}
          isMixed={align === MIXED}
          onChange={(value) => setStyle({ "text-align": value === "left" ? left : value }, "ta")}
        />
        <IconChoice
          label="Vertical text alignment"
          choices={VERTICAL_ALIGNMENTS}
          value={verticalTextAlignOf(style)}
          isMixed={style["align-content"] === MIXED}
          onChange={(value) => setStyle(verticalTextAlignCss(value), "va")}
        />
      </FieldPairs>
      <ColorField label="Color" {...bindingProps("color", "color")} />
    </>
  );
}

function alignmentOf(textAlign: string | undefined): "left" | "center" | "right" {
  if (textAlign === "end") return "right";
  return textAlign === "center" || textAlign === "right" ? textAlign : "left";
}

function shownPx(length: string | undefined): string | undefined {
  return length === MIXED ? MIXED : pxNumber(length)?.toString();
}
