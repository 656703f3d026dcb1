import { roundTo } from "@shared/design/values";
import { setAbsolutePosition } from "../../../actions/layout";
import { leadingNumber } from "../../../model/css-values";
import { DIMENSIONS } from "../../../model/geometry";
import { isAbsolute, isGridFrame, isLayoutFrame } from "../../../model/layout/frame-kinds";
import { rotationOf, withRotation } from "../../../model/rotation";
import { useDesignSession } from "../../../session-context";
import { SwitchRow } from "../../controls/choice-fields";
import { NumberField } from "../../controls/number-fields";
import { WrapInFlexButton } from "../layer-section";
import { FieldPairs, Section } from "../section";
import type { LayerSectionProps, StyleSectionProps } from "../section-props";
import { useMeasuredLayer } from "../use-measured-layer";
import { GridSpanFields } from "./grid-fields";
import { ConstraintsSection, PositionFields } from "./position-fields";
import { MinMaxFields, SizeModeField } from "./size-fields";

/** The controls for a layer's position in its parent and for its size. */
export function LayoutSection(props: LayerSectionProps) {
  const { board, node, parent } = props;
  const session = useDesignSession();
  const measured = useMeasuredLayer(props);
  const isOutOfFlow = isAbsolute(node);
  return (
    <Section title="Layout">
      <div className="grid grid-cols-3 gap-2">
        <PositionFields {...props} measured={measured} />
        <RotationField {...props} />
      </div>
      <FieldPairs>
        {DIMENSIONS.map((axis) => (
          <SizeModeField key={axis} {...props} axis={axis} measured={measured} />
        ))}
      </FieldPairs>
      <MinMaxFields {...props} />
      {parent && isOutOfFlow && <ConstraintsSection {...props} measured={measured} />}
      {parent && isGridFrame(parent) && !isOutOfFlow && <GridSpanFields {...props} />}
      {parent && isLayoutFrame(parent) && (
        <SwitchRow
          label="Absolute position"
          detail="Ignore the parent's flex; stay where it is"
          checked={isOutOfFlow}
          onChange={(isOn) => setAbsolutePosition(session, board.id, node.id, isOn)}
        />
      )}
      <WrapInFlexButton />
    </Section>
  );
}

function RotationField({ node: { id, style }, onStyle }: StyleSectionProps) {
  const degrees = roundTo(rotationOf(style.transform));
  return (
    <NumberField
      label="∠"
      placeholder="0°"
      value={degrees === 0 ? null : String(degrees)}
      onCommit={(text) =>
        onStyle({ transform: withRotation(style.transform, leadingNumber(text) ?? 0) }, `rotate:${id}`)
      }
    />
  );
}
