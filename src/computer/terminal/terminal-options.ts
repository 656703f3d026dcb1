import type { ITerminalOptions, ITheme } from "@xterm/xterm";

/** The terminal is dark in every skin, because programs choose their colours for a dark background. */
export const TERMINAL_BACKGROUND = "#0e0e12";

const TERMINAL_THEME: ITheme = {
  background: TERMINAL_BACKGROUND,
  foreground: "#e4e4e7",
  cursor: "#ff4f8f",
  selectionBackground: "#ff4f8f55",
  selectionForeground: "#ffffff",
  black: "#27272a",
  red: "#f87171",
  green: "#4ade80",
  yellow: "#facc15",
  blue: "#60a5fa",
  magenta: "#e879f9",
  cyan: "#22d3ee",
  white: "#e4e4e7",
  brightBlack: "#8b8b95",
  brightRed: "#fca5a5",
  brightGreen: "#86efac",
  brightYellow: "#fde047",
  brightBlue: "#93c5fd",
  brightMagenta: "#f0abfc",
  brightCyan: "#67e8f9",
  brightWhite: "#fafafa",
};

/**
 * The terminal's font. Apply it only after it has loaded, because the terminal measures characters only when the font
 * option changes.
 */
export const TERMINAL_FONT = '"Commit Mono", ui-monospace, Menlo, Consolas, monospace';

export const TERMINAL_OPTIONS: ITerminalOptions = {
  cursorBlink: true,
  cursorStyle: "bar",
  fontSize: 13,
  lineHeight: 1.2,
  fontFamily: "ui-monospace, Menlo, Consolas, monospace",
  scrollback: 10_000,
  theme: TERMINAL_THEME,
  macOptionIsMeta: true,
  rightClickSelectsWord: false,
  allowProposedApi: true,
};
