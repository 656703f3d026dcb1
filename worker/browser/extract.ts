// biome-ignore-all lint/performance/useDomNodeTextContent: the rendered text is wanted, without hidden parts

/** The maximum text length, and the maximum number of links and table rows, per call. A link's text is limited too. */
export const EXTRACT_LIMITS = { text: 30_000, links: 300, linkText: 500, rows: 500 } as const;

export type Extracted =
  | { readonly text: string; readonly fields?: readonly string[]; readonly isCut: boolean }
  | { readonly links: readonly { readonly text: string; readonly url: string }[]; readonly isCut: boolean }
  | { readonly tables: readonly (readonly (readonly string[])[])[]; readonly isCut: boolean };

export function changeText(content: Extracted, change: (text: string) => string): Extracted {
  if ("text" in content) return { ...content, text: change(content.text) };
  if ("tables" in content)
    return { ...content, tables: content.tables.map((rows) => rows.map((cells) => cells.map(change))) };
  return { ...content, links: content.links.map((link) => ({ ...link, text: change(link.text) })) };
}

/** Reads the content of a page, or of the first element that matches the selector. Runs in the page. */
export function extractContent({
  mode,
  selector,
  limits,
}: {
  readonly mode: "text" | "links" | "tables";
  readonly selector: string | undefined;
  readonly limits: typeof EXTRACT_LIMITS;
}): Extracted | undefined {
  const root = selector ? document.querySelector<HTMLElement>(selector) : document.body;
  if (!root) return undefined;
  const normalizeText = (text: string) => text.replace(/\s+/g, " ").trim();
  if (mode === "links") {
    const links = new Map<string, string>();
    for (const link of root.querySelectorAll<HTMLAnchorElement>("a[href]")) {
      if (/^https?:/.test(link.href) && !links.get(link.href))
        links.set(link.href, (readNamed(link) || link.title).slice(0, limits.linkText));
    }
    const all = [...links].map(([url, text]) => ({ text, url }));
    return { links: all.slice(0, limits.links), isCut: all.length > limits.links };
  }
  if (mode === "tables") {
    const TABLES = "table, [role=table], [role=grid], [role=treegrid]";
    const found = root.matches(TABLES) ? [root] : [...root.querySelectorAll<HTMLElement>(TABLES)];
    let left: number = limits.rows;
    const tables = found.map((table) => {
      const rows = table instanceof HTMLTableElement ? readRows(table, left) : readGridRows(table, left);
      left -= rows.length;
      return rows;
    });
    return { tables: tables.filter((rows) => rows.length > 0), isCut: left === 0 };
  }
  // Keep the tabs between table cells: without them, the cells after an empty one would be in the wrong column.
  const text = root.innerText
    .replace(/[^\S\n\t]+/g, " ")
    .replace(/\n{3,}/g, "\n\n")
    .replace(/^\s*\n/, "")
    .trimEnd();
  // `innerText` does not include the values of text fields.
  const areas = root.matches("textarea") ? [root as HTMLTextAreaElement] : [...root.querySelectorAll("textarea")];
  const fields = areas.filter((area) => area.checkVisibility() && area.value).map(({ value }) => value);
  return {
    text: text.slice(0, limits.text),
    ...(fields.length > 0 && { fields: fields.map((value) => value.slice(0, limits.text)) }),
    isCut: [text, ...fields].some(({ length }) => length > limits.text),
  };

  /** Returns the visible cells. Adds empty ones where a merged cell continues, so that the others keep their column. */
  function readRows(table: HTMLTableElement, limit: number): string[][] {
    /** For each column, the index of the first row below its latest cell. */
    const ends: number[] = [];
    // Check the cells: rows with `display: contents`, as in responsive tables, count as invisible.
    const isShown = ({ cells }: HTMLTableRowElement) => [...cells].some((cell) => cell.checkVisibility());
    const rows = [...table.rows].filter(isShown).slice(0, limit);
    return rows.map(({ rowIndex, cells }) => {
      const texts: string[] = [];
      let column = 0;
      for (const cell of cells) {
        if (!cell.checkVisibility()) continue;
        while ((ends[column] ?? 0) > rowIndex) column++;
        texts[column] = readNamed(cell);
        for (let span = 0; span < cell.colSpan; span++) ends[column++] = rowIndex + cell.rowSpan;
      }
      return Array.from(texts, (text = "") => text);
    });
  }

  /** Reads an ARIA table or grid. Data grids may render their rows and columns in any order, but number them. */
  function readGridRows(grid: HTMLElement, limit: number): string[][] {
    const rows = new Map<unknown, { readonly index: number; readonly texts: string[] }>();
    for (const row of grid.querySelectorAll("[role=row]")) {
      const all = row.querySelectorAll<HTMLElement>("[role$=cell], [role=columnheader], [role=rowheader]");
      const cells = [...all].filter((cell) => cell.checkVisibility());
      if (cells.length === 0 || grid.contains(row.closest("table"))) continue;
      // Pinned columns are in rows of their own, with the same number.
      const key = row.ariaRowIndex ?? row;
      if (rows.size >= limit && !rows.has(key)) continue;
      const { texts } = rows.get(key) ?? { texts: [] };
      for (const cell of cells)
        texts[cell.ariaColIndex ? Number(cell.ariaColIndex) - 1 : texts.length] = readNamed(cell);
      rows.set(key, { index: Number(row.ariaRowIndex), texts });
    }
    const sorted = [...rows.values()].sort((one, other) => one.index - other.index);
    return sorted.map(({ texts }) => Array.from(texts, (text = "") => text));
  }

  /** Returns the text of an element, or the names of its pictures, such as the check marks in a comparison. */
  function readNamed(element: HTMLElement): string {
    const pictures = [...element.querySelectorAll("img[alt], svg title, [aria-label]")];
    const names = pictures.map(
      (part) => part.getAttribute("alt") ?? part.getAttribute("aria-label") ?? part.textContent,
    );
    return readWithFields(element) || normalizeText([element.ariaLabel, ...names].join(" "));
  }

  /** Returns the text of an element as users see it: with the content of its fields, and only the selected options. */
  function readWithFields(element: HTMLElement): string {
    let text = normalizeText(element.innerText);
    for (const list of element.querySelectorAll("select")) {
      const selected = Array.from(list.selectedOptions, ({ label }) => label).join(", ");
      text = text.replace(normalizeText(list.innerText), () => selected);
    }
    const fields = element.querySelectorAll<HTMLInputElement>("input:not([type=hidden], [type=password]), textarea");
    const values = [...fields]
      .filter((field) => field.checkVisibility())
      .map(({ type, value, checked }) => (/^(checkbox|radio)$/.test(type) ? (checked ? "checked" : "") : value));
    return normalizeText([text, ...values].join(" "));
  }
}
