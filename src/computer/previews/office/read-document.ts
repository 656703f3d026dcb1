import {
  type Excerpt,
  elementsByLocalName,
  firstByLocalName,
  parseLevel,
  prefixedAttribute,
  readOfficeXml,
  readOfficeZip,
  textOf,
} from "./office-package";

const MAX_PARAGRAPHS = 600;

export interface PreviewBlock {
  readonly kind: "heading" | "bullet" | "paragraph";
  /** Starts at 1 for a heading, and at 0 for a bullet. */
  readonly level: number;
  readonly text: string;
}

export async function readDocxPreview(bytes: Uint8Array): Promise<Excerpt<PreviewBlock>> {
  const xml = await readOfficeXml(readOfficeZip(bytes), "word/document.xml");
  if (!xml) throw new Error("no document");
  // A text box is stored inside a paragraph, and again as a fallback for old programs. With tracked changes, a moved
  // text is also stored at its old place.
  for (const name of ["Fallback", "moveFrom"]) for (const copy of elementsByLocalName(xml, name)) copy.remove();
  // Move each text box directly after its paragraph. Start with the last one, so that several boxes keep their order.
  for (const box of elementsByLocalName(xml, "txbxContent").reverse()) box.closest("p")?.after(...box.children);
  for (const row of elementsByLocalName(xml, "tr").reverse()) joinCells(row);
  const paragraphs = elementsByLocalName(xml, "p");
  const blocks = paragraphs.slice(0, MAX_PARAGRAPHS).map(readBlock);
  return { items: blocks.filter(({ text }) => text.trim() !== ""), isPartial: paragraphs.length > MAX_PARAGRAPHS };
}

/**
 * Joins the cells of a table row to one line, as on slides. As separate lines, they would not look like a row. A row
 * with several paragraphs in a cell stays as it is, because it may be the layout of a whole page.
 */
function joinCells(row: Element): void {
  const [first, ...others] = elementsByLocalName(row, "p");
  if (!first || others.length + 1 !== elementsByLocalName(row, "tc").length || !textOf(row).trim()) return;
  for (const paragraph of others) {
    const separator = row.ownerDocument.createElementNS(null, "t");
    separator.textContent = " · ";
    first.append(separator, ...paragraph.children);
    paragraph.remove();
  }
}

function readBlock(paragraph: Element): PreviewBlock {
  const property = (name: string) => prefixedAttribute(firstByLocalName(paragraph, name), "val");
  const text = textOf(paragraph);
  const heading = /^(?:heading|title)(\d)?/i.exec(property("pStyle") ?? "");
  if (heading) return { kind: "heading", level: Number(heading[1] ?? 1), text };
  if (firstByLocalName(paragraph, "numPr")) return { kind: "bullet", level: parseLevel(property("ilvl")), text };
  return { kind: "paragraph", level: 0, text };
}
