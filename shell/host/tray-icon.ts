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
  /** Called when the icon is clicked or double-clicked. */
  readonly click: () => void;
  /** Called when the desktop's tray starts or stops showing the icon. */
  readonly shown: (isShown: boolean) => void;
}
