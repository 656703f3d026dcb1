/** An icon's pixels, row by row, with four bytes (red, green, blue, alpha) each. */
export interface Pixels {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8Array;
}

export interface TrayMenuItem {
  readonly label: string;
  readonly click: () => void;
}

export interface TrayOptions {
  readonly id: string;
  readonly tooltip: string;
  readonly icon: Pixels;
  readonly menu: readonly (TrayMenuItem | "separator")[];
  /** The icon was clicked or double-clicked. */
  readonly click: () => void;
  /** The desktop's tray has started or stopped showing the icon. */
  readonly shown: (isShown: boolean) => void;
}
