/*
 * Icons can refer to symbols in another file of the site. Browsers render these, but scripts cannot read them from the
 * page, so the files are loaded before the walk.
 */

import { ignored } from "@shared/errors/ignored";
import { waitAtMost } from "./waiting";

const TIMEOUT_MS = 3000;
const MAX_FILES = 20;

/** The loaded symbols, by the reference to them. */
const symbols = new Map<string, Element>();

export function externalSymbol(reference: string): Element | undefined {
  return symbols.get(reference);
}

export async function loadExternalSymbols(): Promise<void> {
  const uses = [...document.querySelectorAll("use")].filter((use) => use instanceof SVGUseElement);
  const references = new Set(uses.map(({ href }) => href.baseVal.trim()));
  const files = new Map<string, string[]>();
  for (const reference of references) {
    const [file, id] = reference.split("#");
    if (file && id) files.set(file, [...(files.get(file) ?? []), id]);
  }
  const loading = [...files].slice(0, MAX_FILES).map(async ([file, ids]) => {
    const response = await fetch(new URL(file, document.baseURI));
    const sprite = new DOMParser().parseFromString(await response.text(), "image/svg+xml");
    for (const id of ids) {
      const symbol = sprite.getElementById(id);
      if (symbol) symbols.set(`${file}#${id}`, symbol);
    }
  });
  await waitAtMost(
    TIMEOUT_MS,
    Promise.all(loading.map((file) => file.catch(ignored("the icons of this file are left out")))),
  );
}
