import type { Background } from "../browser";

/** Returns the style sheet of the menu bar, in the background colour of the app's skin. */
export function menuStyle({ color, isDark }: Background): string {
  const mixColor = (share: number) => `color-mix(in srgb, ${color}, ${isDark ? "white" : "black"} ${share}%)`;
  return `
    :host { all: initial; }
    * { box-sizing: border-box; }
    [role="menubar"] {
      position: fixed; inset: 0 0 auto; width: 100%; height: 34px; margin: 0; padding: 3px 6px; border: 0;
      overflow: visible; gap: 2px; align-items: stretch;
      background: ${mixColor(5)}; color: ${mixColor(92)}; box-shadow: 0 1px ${mixColor(14)};
      font: 13px/1 system-ui, sans-serif; user-select: none; color-scheme: ${isDark ? "dark" : "light"};
    }
    [role="menubar"]:popover-open { display: flex; }
    button { border: 0; background: none; color: inherit; font: inherit; border-radius: 6px; outline: none; }
    .group { position: relative; display: flex; }
    .group > button { padding: 0 10px; }
    .group > button:focus-visible, .group > button:hover, .group > button[aria-expanded="true"] { background: ${mixColor(13)}; }
    [role="menu"] {
      position: absolute; top: calc(100% + 4px); left: 0; min-width: 232px; padding: 5px;
      background: ${mixColor(7)}; border: 1px solid ${mixColor(16)}; border-radius: 10px;
      box-shadow: 0 12px 32px rgb(0 0 0 / ${isDark ? 50 : 18}%);
    }
    [role="menu"][hidden] { display: none; }
    [role="menu"] button {
      display: flex; width: 100%; height: 30px; padding: 0 10px; gap: 32px; align-items: center;
      justify-content: space-between; white-space: nowrap; text-align: left;
    }
    [role="menu"] button:focus { background: ${mixColor(15)}; }
    [role="menu"] button:disabled { opacity: 0.45; }
    [role="menu"] button[aria-checked="true"]::before { content: "✓"; margin-right: -24px; }
    .keys { color: ${mixColor(62)}; font-size: 12px; }
    [role="separator"] { height: 1px; margin: 5px 8px; background: ${mixColor(14)}; }
    /* A contrast theme removes the fills that mark the focused item and the open menu. */
    @media (forced-colors: active) {
      button:focus, button:hover, button[aria-expanded="true"] { outline: 2px solid Highlight; outline-offset: -2px; }
      [role="separator"] { border-top: 1px solid; }
    }
  `;
}
