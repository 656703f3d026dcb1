export interface MenuItem {
  /** Identifies the item for code that searches the menus. */
  readonly id?: string;
  readonly label: string;
  /** A chord such as "CmdOrCtrl+Shift+M", shown beside the label. */
  readonly accelerator?: string;
  /** Further chords for the same action, which the menu does not show. */
  readonly alternatives?: readonly string[];
  /** Set if the browser or the page handles the accelerator itself; the menu then only shows it. */
  readonly isHandledElsewhere?: boolean;
  /** A selector. While the focus is in a matching element, the item's chords go to the page. */
  readonly pageTakesKeysIn?: string;
  readonly isEnabled?: boolean;
  /** Set for radio items: whether the item is the selected one of its group. */
  readonly isChosen?: boolean;
  readonly click: () => void;
}

export interface Menu {
  readonly label: string;
  readonly items: readonly (MenuItem | "separator")[];
}

/** Returns the accelerators that the shell must handle for an item. */
export function chordsOf({ accelerator, alternatives = [], isHandledElsewhere }: MenuItem): readonly string[] {
  return [...(accelerator && !isHandledElsewhere ? [accelerator] : []), ...alternatives];
}
