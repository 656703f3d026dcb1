import { normalizePath, safePaint } from "@shared/design/vector";
import { Button } from "@/ui";
import { combineSelection } from "../../actions/vectors";
import { BOOLEAN_OPERATIONS, isJoinable } from "../../model/vector/join-shapes";
import { maskStyle } from "../../model/vector/masks";
import { isPainted } from "../../model/vector/vector-nodes";
import { useDesignSession } from "../../session-context";
import { SelectField, SwitchRow } from "../controls/choice-fields";
import { ColorField } from "../controls/color-field";
import { NumberField } from "../controls/number-fields";
import { LabeledTextField } from "../controls/text-fields";
import { Section } from "./section";
import type { LayerSectionProps, MultiSectionProps } from "./section-props";

const LINE_CAP_NAMES = { butt: "Flat", round: "Round", square: "Square" };
const LINE_JOIN_NAMES = { miter: "Sharp", round: "Round", bevel: "Bevel" };
const NOTE = "text-ink-secondary text-xs";

/** The fill and stroke of a vector layer. Changes apply to all of its paths. */
export function VectorSection({ node, onNode }: LayerSectionProps) {
  const { paths } = node;
  if (!paths?.length) return null;
  const stroked = paths.find(({ stroke }) => isPainted(stroke));

  /** Changes fields of all paths. Values that the file format does not support are dropped. */
  const changePaths = (field: string, fields: Readonly<Record<string, string | number | null>>) =>
    onNode(
      (layer) => ({ ...layer, paths: layer.paths?.map((path) => normalizePath({ ...path, ...fields }) ?? path) }),
      `vector:${field}:${node.id}`,
    );
  const isUsable = (color: string | null) => color === null || safePaint(color) !== undefined;

  return (
    <>
      <Section title="Fill">
        <ColorField
          label="Fill"
          value={paths.map(({ fill }) => fill).find(isPainted)}
          onCommit={(color) => isUsable(color) && changePaths("fill", { fill: color ?? "none" })}
        />
        {paths.length > 1 && <p className={NOTE}>{paths.length} paths: changes go to all of them.</p>}
      </Section>
      <Section title="Stroke">
        <ColorField
          label="Stroke"
          value={stroked?.stroke}
          onCommit={(stroke) =>
            isUsable(stroke) && changePaths("stroke", { stroke, strokeWidth: stroke && (stroked?.strokeWidth ?? 1) })
          }
        />
        {stroked && (
          <>
            <div className="grid grid-cols-2 gap-2">
              <NumberField
                label="Width"
                value={String(stroked.strokeWidth ?? 1)}
                onCommit={(text) => changePaths("stroke-width", { strokeWidth: Number.parseFloat(text ?? "1") || 0 })}
              />
              <LabeledTextField
                label="Dash"
                placeholder="none"
                value={stroked.strokeDasharray ?? ""}
                onCommit={(strokeDasharray) => changePaths("dash", { strokeDasharray })}
              />
            </div>
            <SelectField
              label="Ends"
              value={stroked.strokeLinecap ?? "butt"}
              options={Object.keys(LINE_CAP_NAMES)}
              names={LINE_CAP_NAMES}
              onCommit={(strokeLinecap) => changePaths("cap", { strokeLinecap })}
            />
            <SelectField
              label="Corners"
              value={stroked.strokeLinejoin ?? "miter"}
              options={Object.keys(LINE_JOIN_NAMES)}
              names={LINE_JOIN_NAMES}
              onCommit={(strokeLinejoin) => changePaths("join", { strokeLinejoin })}
            />
          </>
        )}
        <p className={NOTE}>Double-click the shape (or press Enter) to edit its points.</p>
      </Section>
    </>
  );
}

export function MaskSwitch({ node, parent, onNode }: LayerSectionProps) {
  if (!parent || node.type === "text") return null;
  const isPlaced = node.style.position === "absolute";
  function detailText(): string {
    if (!isPlaced) return "Set an X and Y position first";
    if (!maskStyle(node)) return "Masks nothing without a width and height in pixels";
    return "Layers above it in this frame show only inside its shape";
  }
  return (
    <div className="border-b p-3">
      <SwitchRow
        label="Use as mask"
        detail={detailText()}
        checked={Boolean(node.mask)}
        onChange={(isOn) => {
          if (!isOn) onNode(({ mask: _removed, ...layer }) => layer);
          else if (isPlaced) onNode((layer) => ({ ...layer, mask: true }));
        }}
      />
    </div>
  );
}

export function JoinShapesButtons({ nodes }: MultiSectionProps) {
  const session = useDesignSession();
  if (!nodes.every(isJoinable)) return null;
  return (
    <Section title="Combine shapes">
      <div className="grid grid-cols-2 gap-2 text-sm">
        {BOOLEAN_OPERATIONS.map(({ id, label }) => (
          <Button key={id} onClick={() => combineSelection(session, id)}>
            {label}
          </Button>
        ))}
      </div>
      <p className={NOTE}>Makes one vector. Subtract takes the upper shapes away from the lowest one.</p>
    </Section>
  );
}
