interface BoardDocument {
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  /** The page's background, visible where the board has none. */
  readonly background: "transparent" | "#ffffff";
  /** Additional CSS rules. */
  readonly css?: string;
}

/**
 * Matches the font links before the styles of exported HTML. They would block rendering if the font service did not
 * respond.
 */
const FONT_LINKS = /(?:<link [^>]*>\s*)+(?=<style>)/;

/** Returns an HTML page that contains only the exported HTML, in an element with the id "export". */
export function boardDocument({ html, width, height, background, css = "" }: BoardDocument): string {
  const page = `html,body{margin:0;padding:0;overflow:hidden;background:${background}}${css}`;
  const block = `position:relative;overflow:hidden;width:${width}px;height:${height}px`;
  const [fontLinks = ""] = FONT_LINKS.exec(html) ?? [];
  const content = html.replace(fontLinks, "") + fontLinks;
  return `<!doctype html>\n<meta charset="utf-8">\n<style>${page}</style>\n<div id="export" style="${block}">${content}</div>`;
}
