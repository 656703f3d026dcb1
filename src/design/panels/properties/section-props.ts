import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { patchBoardEntry } from "../../actions/commit";
import { type LayerPatch, styleSelection, updateSelectedLayer } from "../../actions/edit-layers";
import { withoutMixed } from "../../model/mixed-style";
import type { BoardFields } from "../../model/pages";
import type { DesignSession } from "../../model/session";
import type { StylePatch } from "../../model/style-patch";

/**
 * The functions with which sections change the design. A key contains the name of the control and usually the layer's
 * id, as in "radius:card". Commits with the same key can join one undo step (see `commit-keys.ts`).
 */
export interface PropertyCommits {
  /**
   * Changes the style of the given layer, or else of all selected layers or the board's root. Invalid CSS is ignored.
   */
  readonly onStyle: (patch: StylePatch, key: string, layerId?: string) => void;
  /** Like `onStyle`, with a patch that depends on the layer. */
  readonly onEachStyle: (patchOf: LayerPatch, key: string) => void;
  /** Changes the selected layer, or the board's root. Does nothing if several layers are selected. */
  readonly onNode: (update: (layer: DesignNode) => DesignNode, key?: string) => void;
  /** Changes the board's entry in the manifest. The board's id is appended to the key. */
  readonly onBoard: (fields: BoardFields, key: string) => void;
}

export interface BoardSectionProps extends PropertyCommits {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  /** The layer whose values the controls show: the selected layer, or else the root. */
  readonly node: DesignNode;
}

/** The props of a section that works with any type of selection. */
export type StyleSectionProps = Pick<BoardSectionProps, "node" | "onStyle">;

export interface LayerSectionProps extends BoardSectionProps {
  /** The layer's parent; undefined for the root. */
  readonly parent: DesignNode | undefined;
}

/**
 * The props of a section for several layers. `node` is the first layer, with the style that all layers have in common.
 * Controls apply changes to all of them.
 */
export interface MultiSectionProps extends BoardSectionProps {
  readonly nodes: readonly DesignNode[];
}

export function propertyCommits(session: DesignSession, boardId: string, styleKeyPrefix = ""): PropertyCommits {
  return {
    onStyle(change, key, layerId) {
      const patch = withoutMixed(change);
      if (isValidCss(patch)) styleSelection(session, patch, styleKeyPrefix + key, layerId);
    },
    onEachStyle(patchOf, key) {
      const validPatchOf: LayerPatch = (layer) => {
        const patch = patchOf(layer);
        return isValidCss(patch) ? patch : {};
      };
      styleSelection(session, validPatchOf, styleKeyPrefix + key);
    },
    onNode: (update, key) => updateSelectedLayer(session, update, key),
    onBoard: (fields, key) => patchBoardEntry(session, boardId, fields, `${key}:${boardId}`),
  };
}

/**
 * Whether all values are valid CSS. For properties that this browser does not know, every value is accepted, because
 * they may be intended for another browser.
 */
function isValidCss(patch: StylePatch): boolean {
  return Object.entries(patch).every(
    ([property, value]) => !value || CSS.supports(property, value) || !CSS.supports(property, "inherit"),
  );
}
