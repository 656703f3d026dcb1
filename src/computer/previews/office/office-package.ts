/** Access to the parts of an Office Open XML file. Names are matched without their namespace prefix, which varies. */
import { extractZipEntry, MAX_UNZIPPED_BYTES, readZipDirectory } from "@/lib/zip/zip-reader";

/** The parts of the file by name. Each is unzipped when it is first read. */
export type OfficePackage = ReadonlyMap<string, () => Promise<Uint8Array<ArrayBuffer>>>;

/** The beginning of a file's sheets, slides or paragraphs. */
export interface Excerpt<Item> {
  readonly items: readonly Item[];
  /** Whether the file has more than `items`. */
  readonly isPartial: boolean;
}

/**
 * How many characters and elements of one file are read. A small file can hold endless work, for example a long text
 * that thousands of cells refer to, and would freeze the app.
 */
const MAX_STEPS = 20_000_000;

/** What is left of `MAX_STEPS`, by open file. The XML documents in a file share its budget. */
const budgets = new WeakMap<object, { steps: number }>();

function spend(owner: object, steps: number): void {
  const budget = budgets.get(owner);
  if (!budget) return;
  budget.steps -= steps;
  if (budget.steps < 0) throw new Error("too much to read");
}

/** Opens an Office file. All parts share one budget of `MAX_UNZIPPED_BYTES`, so read them one after another. */
export function readOfficeZip(archive: Uint8Array): OfficePackage {
  let budget = MAX_UNZIPPED_BYTES;
  const parts = new Map(
    readZipDirectory(archive).map((entry) => {
      let bytes: Uint8Array<ArrayBuffer> | undefined;
      const readPart = async () => {
        if (bytes) return bytes;
        bytes = await extractZipEntry(archive, entry, budget);
        budget -= bytes.length;
        return bytes;
      };
      return [entry.path, readPart];
    }),
  );
  budgets.set(parts, { steps: MAX_STEPS });
  return parts;
}

/** Parses a part as XML. Undefined if the part is missing. `trim` can shorten the XML before it is parsed. */
export async function readOfficeXml(
  parts: OfficePackage,
  name: string,
  trim = (xml: string) => xml,
): Promise<Document | undefined> {
  const bytes = await parts.get(name)?.();
  if (!bytes) return undefined;
  const xml = trim(new TextDecoder().decode(bytes));
  // Office programs write no entities. With one, a file of a few hundred bytes can expand to gigabytes of text.
  if (xml.includes("<!ENTITY")) throw new Error("declares an entity");
  spend(parts, xml.length);
  const document = new DOMParser().parseFromString(xml, "application/xml");
  const budget = budgets.get(parts);
  if (budget) budgets.set(document, budget);
  return document;
}

export function elementsByLocalName(node: Document | Element | undefined, name: string): Element[] {
  if (!node) return [];
  const elements = node.getElementsByTagNameNS("*", name);
  spend(node.ownerDocument ?? node, elements.length);
  return [...elements];
}

export function firstByLocalName(node: Document | Element, name: string): Element | undefined {
  return node.getElementsByTagNameNS("*", name)[0];
}

/** The value of a namespaced attribute, such as `w:val`. */
export function prefixedAttribute(element: Element | undefined, name: string): string | undefined {
  return [...(element?.attributes ?? [])].find(({ localName, prefix }) => prefix && localName === name)?.value;
}

export function relationshipIdOf(element: Element): string {
  return prefixedAttribute(element, "id") ?? "";
}

/** All text in an element. */
export function contentOf(element: Element): string {
  const text = element.textContent;
  spend(element.ownerDocument, text.length);
  return text;
}

/** The text runs below an element, joined. A line break or tab becomes a space, so that words stay apart. */
export function textOf(element: Element): string {
  return elementsByLocalName(element, "*")
    .map((part) => {
      const { localName, parentElement } = part;
      // `rPh` repeats Japanese text in phonetic script.
      if (localName === "t") return parentElement?.localName === "rPh" ? "" : contentOf(part);
      if (localName === "noBreakHyphen") return "-";
      // Outside a run, `tab` defines a tab stop.
      return localName === "br" || (localName === "tab" && parentElement?.localName === "r") ? " " : "";
    })
    .join("");
}

/** An outline or indent level; 0 if the value is missing or invalid. */
export function parseLevel(value: string | null | undefined): number {
  return Math.max(0, Number.parseInt(value ?? "", 10) || 0);
}

/** The names of the parts that a part references, by relationship id. */
export async function readRelationships(parts: OfficePackage, partName: string): Promise<Map<string, string>> {
  const folder = partName.slice(0, partName.lastIndexOf("/") + 1);
  const xml = await readOfficeXml(parts, `${folder}_rels/${partName.slice(folder.length)}.rels`);
  const targets = new Map<string, string>();
  for (const relationship of elementsByLocalName(xml, "Relationship")) {
    const id = relationship.getAttribute("Id");
    const target = relationship.getAttribute("Target");
    const isExternal = relationship.getAttribute("TargetMode") === "External";
    if (id && target && !isExternal) targets.set(id, resolvePartPath(folder, target));
  }
  return targets;
}

function resolvePartPath(folder: string, target: string): string {
  if (target.startsWith("/")) return target.slice(1);
  const segments: string[] = [];
  for (const segment of (folder + target).split("/")) {
    if (segment === "..") segments.pop();
    else if (segment !== "" && segment !== ".") segments.push(segment);
  }
  return segments.join("/");
}

/** The matching part names, ordered by the number before ".xml". */
export function numberedParts(parts: OfficePackage, pattern: RegExp): string[] {
  const numberOf = (name: string) => Number(/(\d+)\.xml$/.exec(name)?.[1]);
  return [...parts.keys()].filter((name) => pattern.test(name)).sort((a, b) => numberOf(a) - numberOf(b));
}
