import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { patchBoardEntry } from "../../actions/commit";
import { styleSelection, updateSelectedLayer } from "../../actions/edit-layers";
import { withoutMixed } from "../../model/mixed-style";
import type { BoardFields } from "../../model/pages";
import type { DesignSession } from "../../model/session";
import type { StylePatch } from "../../model/style-patch";

/**
 * How sections change the design. A key names the control and usually the layer, as in "radius:card"; commits with the
 * same key may join into one undo step (see `commit-keys.ts`).
 */
export interface PropertyCommits {
  /** Styles the given layer, else every selected layer, else the board's root. Ignores invalid CSS. */
  readonly onStyle: (patch: StylePatch, key: string, layerId?: string) => void;
  /** Changes the one selected layer, or the board's root. Does nothing while several layers are selected. */
  readonly onNode: (update: (layer: DesignNode) => DesignNode, key?: string) => void;
  /** Changes the board's entry in the manifest. The board's id is appended to the key. */
  readonly onBoard: (fields: BoardFields, key: string) => void;
}

export interface BoardSectionProps extends PropertyCommits {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  /** The layer whose values the controls show: the selected one, or else the root. */
  readonly node: DesignNode;
}

/** For a section that works on any kind of selection. */
export type StyleSectionProps = Pick<BoardSectionProps, "node" | "onStyle">;

export interface LayerSectionProps extends BoardSectionProps {
  /** Undefined for the root. */
  readonly parent: DesignNode | undefined;
}

/** `node` is the first layer with the style that all have in common. Controls write the same change to all. */
export interface MultiSectionProps extends BoardSectionProps {
  readonly nodes: readonly DesignNode[];
}

export function propertyCommits(session: DesignSession, boardId: string, styleKeyPrefix = ""): PropertyCommits {
  return {
    onStyle(change, key, layerId) {
      const patch = withoutMixed(change);
      if (isValidCss(patch)) styleSelection(session, patch, styleKeyPrefix + key, layerId);
    },
    onNode: (update, key) => updateSelectedLayer(session, update, key),
    onBoard: (fields, key) => patchBoardEntry(session, boardId, fields, `${key}:${boardId}`),
  };
}

/** A property that this browser does not know may be meant for another, so any value counts as valid for it. */
function isValidCss(patch: StylePatch): boolean {
  return Object.entries(patch).every(
    ([property, value]) => !value || CSS.supports(property, value) || !CSS.supports(property, "inherit"),
  );
}
