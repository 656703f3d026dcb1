import type { IBuffer, IBufferCellPosition, ILinkHandler, ILinkProvider, Terminal } from "@xterm/xterm";
import { openLinkOfComputer } from "@/lib/workspace/preview-target";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";

const TERMINAL_URL_PATTERN = /\bhttps?:\/\/[^\s"'`<>()[\]{}]*[^\s"'`<>()[\]{}.,;:!?]/g;
/** How far the rest of a wrapped line is followed, up and down. */
const MAX_WRAPPED_ROWS = 50;

/** Makes the URLs in the output of a shell clickable, including those that are wrapped. */
export function terminalLinkProvider(terminal: Terminal, owner: WorkspaceOwner): ILinkProvider {
  return {
    provideLinks(y, provide) {
      const line = lineAround(terminal.buffer.active, y);
      const text = line.map(({ character }) => character).join("");
      const links = [...text.matchAll(TERMINAL_URL_PATTERN)].flatMap(({ 0: url, index }) => {
        const [start, end] = [line[index], line[index + url.length - 1]];
        if (!start || !end) return [];
        const decorations = { underline: true, pointerCursor: true };
        const activate = (event: MouseEvent) => isClick(event, terminal) && openLinkOfComputer(url, owner);
        return { text: url, range: { start, end }, decorations, activate };
      });
      provide(links.length > 0 ? links : undefined);
    },
  };
}

/**
 * Opens OSC 8 hyperlinks, which programs print with a text in place of the URL, and shows the URL as a tooltip. The
 * terminal's default handler opens them with `window.open`, which does nothing in the desktop window.
 */
export function terminalLinkHandler(terminal: Terminal, owner: WorkspaceOwner): ILinkHandler {
  const setTooltip = (text: string) => {
    if (terminal.element) terminal.element.title = text;
  };
  return {
    activate: (event, url) => isClick(event, terminal) && openLinkOfComputer(url, owner),
    hover: (_event, url) => setTooltip(url),
    leave: () => setTooltip(""),
  };
}

/**
 * Whether a released mouse button is a click on a link. The terminal also reports it after the user has selected a part
 * of the link, or copied it with a right click. A click can move the mouse enough to select one character.
 */
function isClick({ button }: MouseEvent, terminal: Terminal): boolean {
  return button === 0 && terminal.getSelection().length <= 1;
}

/** The line that the row `y` is part of, by UTF-16 unit. */
function lineAround(buffer: IBuffer, y: number): readonly (IBufferCellPosition & { readonly character: string })[] {
  const isWrapped = (row: number) => buffer.getLine(row - 1)?.isWrapped === true;
  let first = y;
  while (first > y - MAX_WRAPPED_ROWS && isWrapped(first)) first--;
  let last = y;
  while (last < y + MAX_WRAPPED_ROWS && isWrapped(last + 1)) last++;
  return Array.from({ length: last - first + 1 }, (_, index) => first + index).flatMap((row) => {
    const cells = buffer.getLine(row - 1);
    return Array.from({ length: cells?.length ?? 0 }, (_, x) => x).flatMap((x) => {
      const cell = cells?.getCell(x);
      // A wide character is followed by a cell without width.
      const characters = cell?.getWidth() === 0 ? "" : cell?.getChars() || " ";
      return characters.split("").map((character) => ({ character, x: x + 1, y: row }));
    });
  });
}
