import type { ILinkProvider, Terminal } from "@xterm/xterm";
import { openLink } from "@/lib/links/open-link";

const TERMINAL_URL_PATTERN = /\bhttps?:\/\/[^\s"'`<>()[\]{}]*[^\s"'`<>()[\]{}.,;:!?]/g;

/** Makes the URLs in a terminal's output clickable. */
export function terminalLinkProvider({ buffer }: Pick<Terminal, "buffer">): ILinkProvider {
  return {
    provideLinks(y, provide) {
      const line = buffer.active.getLine(y - 1)?.translateToString(true) ?? "";
      const links = [...line.matchAll(TERMINAL_URL_PATTERN)].map(({ 0: text, index }) => ({
        text,
        range: { start: { x: index + 1, y }, end: { x: index + text.length, y } },
        decorations: { underline: true, pointerCursor: true },
        activate: () => void openLink(text),
      }));
      provide(links.length > 0 ? links : undefined);
    },
  };
}
