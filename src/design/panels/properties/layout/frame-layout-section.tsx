import { LayoutGrid, Minus, Rows3 } from "lucide-react";
import { applyFlexTo } from "../../../actions/arrange-layers";
import { boxesInFrame, findLayerElement } from "../../../canvas/measure";
import { DIMENSION_OF } from "../../../model/geometry";
import { findParent } from "../../../model/layer-tree";
import { FLEX_STYLE_RESET } from "../../../model/layout/flex";
import { flowAxisOf, isAbsolute, isFlexFrame, isGridFrame, isLayoutFrame } from "../../../model/layout/frame-kinds";
import { GRID_STYLE_RESET } from "../../../model/layout/grid";
import { setFrameLayoutStyle, sizeModeOf } from "../../../model/layout/size-modes";
import { applyGridLayout } from "../../../model/layout/wrap-in-flex";
import type { StylePatch } from "../../../model/style-patch";
import { useDesignSession } from "../../../session-context";
import { IconToggle, SwitchRow } from "../../controls/choice-fields";
import { Note, Section } from "../section";
import type { BoardSectionProps } from "../section-props";
import { FlexLayoutSection } from "./flex-fields";
import { GridTracksSection } from "./grid-fields";
import { PaddingSection } from "./padding-fields";

/** The controls for the layout of a frame's children. */
export function FrameLayoutSection(props: BoardSectionProps) {
  const { node, onStyle } = props;
  const { id, style } = node;
  return (
    <Section title={isGridFrame(node) ? "Grid" : "Flex"} action={<LayoutKindButtons {...props} />}>
      {isFlexFrame(node) && <FlexLayoutSection {...props} />}
      {isGridFrame(node) && <GridTracksSection {...props} />}
      {!isLayoutFrame(node) && <Note>Children are placed by X and Y.</Note>}
      <PaddingSection {...props} />
      <SwitchRow
        label="Clip content"
        checked={style.overflow === "hidden" || style.overflow === "clip"}
        onChange={(isOn) => onStyle({ overflow: isOn ? clippingOverflow(props) : null }, `clip:${id}`)}
      />
      {(style.border || style["border-width"]) && (
        <SwitchRow
          label="Border outside the size"
          detail="W and H measure inside the border"
          checked={style["box-sizing"] === "content-box"}
          onChange={(isOn) => onStyle({ "box-sizing": isOn ? "content-box" : null }, `boxsizing:${id}`)}
        />
      )}
    </Section>
  );
}

/**
 * Returns "hidden" for a layer that fills its flex frame, because it must shrink to make room for other layers. Returns
 * "clip" for all others, because "hidden" would let a full flex frame, even one that they join later, cut off their
 * content.
 */
function clippingOverflow({ tree, node }: BoardSectionProps): "clip" | "hidden" {
  const parent = findParent(tree, node.id)?.parent;
  const isInFlow = parent && isFlexFrame(parent) && !isAbsolute(node);
  return isInFlow && sizeModeOf(node, parent, DIMENSION_OF[flowAxisOf(parent)]) === "fill" ? "hidden" : "clip";
}

/**
 * Buttons to choose a frame's layout. Each layout stores the size modes "Fill" and "Fit" differently, so a change also
 * updates the children.
 */
function LayoutKindButtons({ board, tree, node, onNode }: BoardSectionProps) {
  const session = useDesignSession();
  const changeLayoutStyle = (kind: "flex" | "grid", patch: StylePatch) =>
    onNode((frame) => setFrameLayoutStyle(frame, patch), `${kind}:${node.id}`);

  function makeFlex() {
    // Drawn layers have an absolute position, to which a flex layout does not apply, so they must join the flow.
    const keepsPlaces = node !== tree || node.children?.every(isAbsolute);
    if (!keepsPlaces || !applyFlexTo(session, board.id, node))
      changeLayoutStyle("flex", { display: "flex", "flex-direction": "column", gap: node.style.gap ?? "12px" });
  }

  function makeGrid() {
    const element = findLayerElement(board.id, node.id);
    const boxes = element ? boxesInFrame(board.id, node.children ?? [], element) : undefined;
    onNode((frame) => applyGridLayout(frame, boxes), `grid:${node.id}`);
  }

  if (isFlexFrame(node)) {
    return (
      <IconToggle label="Remove flex" icon={<Minus />} onClick={() => changeLayoutStyle("flex", FLEX_STYLE_RESET)} />
    );
  }
  if (isGridFrame(node)) {
    return (
      <IconToggle label="Remove grid" icon={<Minus />} onClick={() => changeLayoutStyle("grid", GRID_STYLE_RESET)} />
    );
  }
  return (
    <>
      <IconToggle label="Use grid layout" icon={<LayoutGrid />} onClick={makeGrid} />
      <IconToggle label="Use flex layout (⇧A)" icon={<Rows3 />} onClick={makeFlex} />
    </>
  );
}
