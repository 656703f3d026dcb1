import { roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { Minus, Plus } from "lucide-react";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { leadingNumber } from "../../../model/css-values";
import { MIXED } from "../../../model/mixed-style";
import { blurOf, withBlur } from "../../../model/paint/blur";
import { layerShadowOf, layerShadowPatch, shadowFollowsOutline } from "../../../model/paint/layer-shadow";
import type { Shadow } from "../../../model/paint/shadows";
import { strokesOf } from "../../../model/paint/strokes";
import { IconToggle, SelectField } from "../../controls/choice-fields";
import { ColorField } from "../../controls/color-field";
import { NumberField } from "../../controls/number-fields";
import { LengthField, nonNegative } from "../length-field";
import { OtherCssSection } from "../other-css-section";
import { FieldPairs, Note, Section } from "../section";
import type { BoardSectionProps, MultiSectionProps, StyleSectionProps } from "../section-props";
import { BordersSection } from "./borders-section";

const BLEND_MODES = [
  "normal",
  "multiply",
  "screen",
  "overlay",
  "darken",
  "lighten",
  "color-dodge",
  "color-burn",
  "difference",
  "exclusion",
  "luminosity",
];

const NEW_SHADOW: Shadow = { x: "0px", y: "4px", blur: "16px", spread: "0px", color: "rgba(0, 0, 0, 0.15)" };
const SHADOW_LENGTHS = [
  { part: "x", label: "X" },
  { part: "y", label: "Y" },
  { part: "blur", label: "B" },
  { part: "spread", label: "S" },
] as const;

const BLURS = [
  { label: "Blur", property: "filter", keyName: "blur" },
  { label: "Backdrop", property: "backdrop-filter", keyName: "bblur" },
];

type EffectsSectionProps = Pick<BoardSectionProps, "node" | "onStyle" | "onEachStyle"> &
  Partial<Pick<MultiSectionProps, "nodes">>;

/** The last sections of the panel, which all layer types have. */
export function EffectsSection(props: EffectsSectionProps) {
  const { node, nodes = [node] } = props;
  const hasDrawing = nodes.some(({ type }) => type === "vector");
  return (
    <>
      <AppearanceSection {...props} />
      {/* A drawing has strokes along its outline. A border would be a rectangle around it. */}
      {(!hasDrawing || strokesOf(node.style).length > 0) && <BordersSection {...props} />}
      <ShadowSection {...props} />
      <BlurSection {...props} />
      <OtherCssSection {...props} />
    </>
  );
}

function AppearanceSection({ node, onStyle }: StyleSectionProps) {
  const { id, style } = node;
  return (
    <Section title="Appearance">
      <FieldPairs>
        <LengthField
          label="Radius"
          placeholder="0"
          property="border-radius"
          keyName="radius"
          node={node}
          onStyle={onStyle}
        />
        <NumberField
          label="Opacity"
          placeholder="100"
          bindable
          bindValue={style.opacity ?? ""}
          onBind={(opacity) => onStyle({ opacity }, `opacity:${id}`)}
          value={opacityText(style.opacity)}
          onCommit={(text) => onStyle({ opacity: opacityCss(text) }, `opacity:${id}`)}
        />
      </FieldPairs>
      <SelectField
        label="Blend"
        value={style["mix-blend-mode"] ?? "normal"}
        options={BLEND_MODES}
        onCommit={(mode) => onStyle({ "mix-blend-mode": mode === "normal" ? null : mode }, `blend:${id}`)}
      />
    </Section>
  );
}

function opacityText(opacity: string | undefined): string | undefined {
  const amount = leadingNumber(opacity);
  return amount === undefined ? opacity : String(Math.round(opacity?.endsWith("%") ? amount : amount * 100));
}

function opacityCss(text: string | null): string | null {
  if (text === null || text === "100") return null;
  return text.startsWith("var(") ? text : String(roundTo(clamp(leadingNumber(text) ?? 0, 0, 100) / 100, 4));
}

function ShadowSection({ node, nodes = [node], onEachStyle }: EffectsSectionProps) {
  const shadows = nodes.map(layerShadowOf);
  const isMixed = shadows.some((each) => !isShallowEqual(each, shadows[0]));
  const shadow = isMixed ? undefined : shadows[0];
  const hasSpread = !nodes.some(shadowFollowsOutline);
  const writeShadow = (next: Shadow | null) =>
    onEachStyle((layer) => layerShadowPatch(layer, next), `shadow:${node.id}`);

  if (!shadow) {
    return (
      <Section
        title="Shadow"
        action={<IconToggle label="Add shadow" icon={<Plus />} onClick={() => writeShadow(NEW_SHADOW)} />}
      >
        {isMixed && <Note>{MIXED}</Note>}
      </Section>
    );
  }
  return (
    <Section
      title="Shadow"
      action={<IconToggle label="Remove shadow" icon={<Minus />} onClick={() => writeShadow(null)} />}
    >
      <div className="grid grid-cols-2 gap-2">
        {SHADOW_LENGTHS.filter(({ part }) => part !== "spread" || hasSpread).map(({ part, label }) => (
          <NumberField
            key={part}
            px
            bindable
            label={label}
            value={shadow[part]}
            onCommit={(length) =>
              writeShadow({ ...shadow, [part]: shadowLength(part === "blur" ? nonNegative(length) : length) })
            }
          />
        ))}
      </div>
      <ColorField
        label="Color"
        value={shadow.color}
        onCommit={(color) => writeShadow({ ...shadow, color: color ?? NEW_SHADOW.color })}
      />
    </Section>
  );
}

function shadowLength(text: string | null): string {
  return text && /^(?:-?[\d.]+[a-z]+|(?:var|calc)\(.*\))$/.test(text) ? text : "0px";
}

function BlurSection({ node, nodes = [node], onEachStyle }: EffectsSectionProps) {
  return (
    <Section title="Effects">
      <FieldPairs>
        {BLURS.map(({ label, property, keyName }) => {
          const [blur, ...others] = new Set(nodes.map(({ style }) => blurOf(style[property])));
          return (
            <NumberField
              key={property}
              label={label}
              placeholder="0"
              value={others.length > 0 ? MIXED : blur?.toString()}
              onCommit={(text) =>
                onEachStyle(
                  ({ style }) => ({ [property]: withBlur(style[property], leadingNumber(text) ?? 0) }),
                  `${keyName}:${node.id}`,
                )
              }
            />
          );
        })}
      </FieldPairs>
    </Section>
  );
}
