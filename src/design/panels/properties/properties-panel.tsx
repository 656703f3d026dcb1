import type { DesignNodeType } from "@shared/design/types";
import type { ClipboardEvent, ComponentType } from "react";
import { ExportPanel } from "../../export/panels/export-section";
import { findNode, findParent } from "../../model/layer-tree";
import { mixedStyle } from "../../model/mixed-style";
import { selectedBoard, selectedTree } from "../../model/session";
import { pastedText } from "../../model/text/pasted-text";
import { useDesignSession, useEditorState, useSessionValue } from "../../session-context";
import { ComponentSection } from "../components/component-section";
import { InstanceLayerNote } from "../components/instance-layer-note";
import { LayerVariablesSection } from "../tokens/layer-variables-section";
import { ShowsSelectionContext } from "../tokens/use-tokens";
import { ArtboardSection, BoardSizeSection } from "./artboard-section";
import { EmptySelection } from "./empty-selection";
import { LayerSection, MultiSelectionSection } from "./layer-section";
import { FrameLayoutSection } from "./layout/frame-layout-section";
import { LayoutSection } from "./layout/layout-section";
import { LayoutGridSection } from "./layout-grid-section";
import { AnimationSection } from "./motion/animation-section";
import { ShaderSection } from "./motion/shader-section";
import { EffectsSection } from "./paint/effects-section";
import { FillsList } from "./paint/fills-list";
import { ImageSection } from "./paint/image-section";
import { BoardPrototypeSection, PrototypeSection } from "./prototype-section";
import {
  type BoardSectionProps,
  type LayerSectionProps,
  type MultiSectionProps,
  propertyCommits,
} from "./section-props";
import { MultiTypographySection, TypographySection } from "./typography/typography-section";
import { JoinShapesButtons, MaskSwitch, VectorSection } from "./vector-sections";

/* The sections for each type of selection, from top to bottom. A section that does not apply renders nothing. */
const BOARD_SECTIONS: readonly ComponentType<BoardSectionProps>[] = [
  ArtboardSection,
  BoardSizeSection,
  LayoutGridSection,
  ComponentSection,
  FrameLayoutSection,
  FillsList,
  ShaderSection,
  AnimationSection,
  EffectsSection,
  BoardPrototypeSection,
  ExportPanel,
];
const LAYER_SECTIONS: readonly ComponentType<LayerSectionProps>[] = [
  LayerSection,
  LayoutSection,
  sectionForType("frame", ComponentSection),
  InstanceLayerNote,
  LayerVariablesSection,
  sectionForType("frame", FrameLayoutSection),
  sectionForType("frame", FillsList),
  sectionForType("frame", ShaderSection),
  sectionForType("text", TypographySection),
  sectionForType("image", ImageSection),
  VectorSection,
  MaskSwitch,
  AnimationSection,
  EffectsSection,
  PrototypeSection,
  ExportPanel,
];
const MULTI_SECTIONS: readonly ComponentType<MultiSectionProps>[] = [
  MultiSelectionSection,
  JoinShapesButtons,
  sectionForType("frame", FillsList),
  sectionForType("text", MultiTypographySection),
  EffectsSection,
];

/**
 * The right column of the editor, with the properties of the selection. Its state is reset when the selection changes.
 */
export function PropertiesPanel() {
  const selection = useEditorState((state) => state.selection);
  return (
    <aside
      aria-label="Properties"
      className="w-64 flex-none overflow-y-auto overscroll-contain border-l bg-panel"
      onPaste={pasteWords}
    >
      <ShowsSelectionContext value>
        <SelectionSections key={`${selection?.board}/${selection?.nodes}`} ids={selection?.nodes ?? []} />
      </ShowsSelectionContext>
    </aside>
  );
}

/** Pastes copied layers into a field as plain words instead of HTML. The browser pastes all other text itself. */
function pasteWords(event: ClipboardEvent): void {
  const copied = event.clipboardData.getData("text/plain");
  const words = pastedText(copied);
  if (words === copied) return;
  event.preventDefault();
  if (words) document.execCommand("insertText", false, words); // An empty text would delete the selected one.
}

function SelectionSections({ ids }: { readonly ids: readonly string[] }) {
  const session = useDesignSession();
  const board = useSessionValue(selectedBoard);
  const tree = useSessionValue(selectedTree);
  if (!board || !tree) return <EmptySelection />;

  const nodes = ids.flatMap((id) => findNode(tree, id) ?? []);
  const [node = tree] = nodes;
  const props = { board, tree, node, ...propertyCommits(session, board.id, nodes.length > 1 ? "multi:" : "") };
  if (nodes.length === 0) return renderSections(BOARD_SECTIONS, props);
  if (nodes.length > 1) {
    return renderSections(MULTI_SECTIONS, { ...props, node: { ...node, style: mixedStyle(nodes) }, nodes });
  }
  return renderSections(LAYER_SECTIONS, { ...props, parent: findParent(tree, node.id)?.parent });
}

function renderSections<Props extends object>(sections: readonly ComponentType<Props>[], props: Props) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the lists are constant
  return sections.map((Content, index) => <Content key={index} {...props} />);
}

/** Returns a section that is rendered only if all selected layers have this type. */
function sectionForType<Props extends Pick<BoardSectionProps, "node">>(
  type: DesignNodeType,
  Content: ComponentType<Props>,
) {
  return (props: Props & Partial<Pick<MultiSectionProps, "nodes">>) =>
    (props.nodes ?? [props.node]).every((layer) => layer.type === type) && <Content {...props} />;
}
