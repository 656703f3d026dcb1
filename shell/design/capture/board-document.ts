interface BoardDocument {
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  /** Behind the board, where it has no background of its own. */
  readonly background: "transparent" | "#ffffff";
  /** Further rules for the page. */
  readonly css?: string;
}

/** They precede the styles of exported HTML, where a font service that never responds would hold up all that follows. */
const FONT_LINKS = /(?:<link [^>]*>\s*)+(?=<style>)/;

/** A page that shows exported HTML as one block with the id "export", and nothing else. */
export function boardDocument({ html, width, height, background, css = "" }: BoardDocument): string {
  const page = `html,body{margin:0;padding:0;overflow:hidden;background:${background}}${css}`;
  const block = `position:relative;overflow:hidden;width:${width}px;height:${height}px`;
  const [fontLinks = ""] = FONT_LINKS.exec(html) ?? [];
  const content = html.replace(fontLinks, "") + fontLinks;
  return `<!doctype html>\n<meta charset="utf-8">\n<style>${page}</style>\n<div id="export" style="${block}">${content}</div>`;
}
