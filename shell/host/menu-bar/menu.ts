export interface MenuItem {
  /** Names the item for code that looks it up. */
  readonly id?: string;
  readonly label: string;
  /** Such as "CmdOrCtrl+Shift+M". Shown beside the label. */
  readonly accelerator?: string;
  /** Further chords that do the same, which the menu does not show. */
  readonly alternatives?: readonly string[];
  /** The browser or the page handles the chord itself, so the menu only shows it. */
  readonly isHandledElsewhere?: boolean;
  /** While the document's element matches this selector, its page gets the chords. */
  readonly pageTakesKeysIn?: string;
  readonly isEnabled?: boolean;
  /** Set for an item of a group of which one is chosen. */
  readonly isChosen?: boolean;
  readonly click: () => void;
}

export interface Menu {
  readonly label: string;
  readonly items: readonly (MenuItem | "separator")[];
}

/** The accelerators that the shell has to catch for an item. */
export function chordsOf({ accelerator, alternatives = [], isHandledElsewhere }: MenuItem): readonly string[] {
  return [...(accelerator && !isHandledElsewhere ? [accelerator] : []), ...alternatives];
}
