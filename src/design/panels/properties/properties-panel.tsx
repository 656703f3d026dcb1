import type { ComponentType } from "react";
import { findNode, findParent } from "../../model/layer-tree";
import { selectedBoard, selectedTree } from "../../model/session";
import { useDesignSession, useEditorState, useSessionValue } from "../../session-context";
import { ArtboardSection, BoardSizeSection } from "./artboard-section";
import { EmptySelection } from "./empty-selection";
import { LayerSection, MultiSelectionSection } from "./layer-section";
import {
  type BoardSectionProps,
  type LayerSectionProps,
  type MultiSectionProps,
  propertyCommits,
} from "./section-props";
import { MultiTypographySection, TypographySection } from "./typography/typography-section";

/* The sections for each kind of selection, from top to bottom. A section that does not apply renders nothing. */
const BOARD_SECTIONS: readonly ComponentType<BoardSectionProps>[] = [ArtboardSection, BoardSizeSection];
const LAYER_SECTIONS: readonly ComponentType<LayerSectionProps>[] = [LayerSection, TypographySection];
const MULTI_SECTIONS: readonly ComponentType<MultiSectionProps>[] = [MultiSelectionSection, MultiTypographySection];

/** The editor's right column. It keeps no state across selections. */
export function PropertiesPanel() {
  const selection = useEditorState((state) => state.selection);
  return (
    <aside aria-label="Properties" className="w-64 flex-none overflow-y-auto overscroll-contain border-l bg-panel">
      <SelectionSections key={`${selection?.board}/${selection?.nodes}`} ids={selection?.nodes ?? []} />
    </aside>
  );
}

function SelectionSections({ ids }: { readonly ids: readonly string[] }) {
  const session = useDesignSession();
  const board = useSessionValue(selectedBoard);
  const tree = useSessionValue(selectedTree);
  if (!board || !tree) return <EmptySelection />;

  const nodes = ids.flatMap((id) => findNode(tree, id) ?? []);
  const [node] = nodes;
  const props = { board, tree, ...propertyCommits(session, board.id, nodes.length > 1 ? "multi:" : "") };
  if (!node) return renderSections(BOARD_SECTIONS, props);
  if (nodes.length > 1) return renderSections(MULTI_SECTIONS, { ...props, nodes });
  return renderSections(LAYER_SECTIONS, { ...props, node, parent: findParent(tree, node.id)?.parent });
}

function renderSections<Props extends object>(sections: readonly ComponentType<Props>[], props: Props) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the lists are constant
  return sections.map((Content, index) => <Content key={index} {...props} />);
}
