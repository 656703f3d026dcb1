import { createHash } from "node:crypto";
import { ARTBOARD_META } from "@shared/design/canvas-page/canvas-page";
import { pageBody } from "@shared/design/canvas-page/read-page";

/*
 * A page that the mirror writes holds a digest of its layers, so that the next run can tell whether another program has
 * changed them while the app was closed.
 */

const META = `<meta name="${ARTBOARD_META}" content="[^"]*"`;
const DIGEST = new RegExp(`${META} data-digest="([0-9a-f]+)"`);

export function addDigest(page: string): string {
  return page.replace(new RegExp(META), (meta) => `${meta} data-digest="${digestOf(page)}"`);
}

/** The digest of the layers that a page was written with; undefined for a page that has none. */
export function writtenDigest(page: string): string | undefined {
  return DIGEST.exec(page)?.[1];
}

export function digestOf(page: string): string {
  return createHash("sha256").update(pageBody(page)).digest("hex").slice(0, 16);
}

/** How many characters of pages are kept. */
const MAX_KEPT_LENGTH = 8_000_000;

/**
 * The latest versions of the pages, by the digest that they hold. Another program may write a page back that it read some
 * time ago, and only that version tells what it has changed.
 */
export class PageVersions {
  readonly #pages = new Map<string, string>();
  #length = 0;

  /** Remembers a page that was written or read. It replaces the version with the same digest. */
  keep(file: string, page: string): void {
    const key = keyOf(file, page);
    this.#remove(key);
    this.#pages.set(key, page);
    this.#length += page.length;
    for (const oldest of this.#pages.keys()) {
      if (this.#length <= MAX_KEPT_LENGTH) break;
      this.#remove(oldest);
    }
  }

  /** The version that a changed page was made from; undefined if it is not known any more. */
  findOrigin(file: string, page: string): string | undefined {
    return this.#pages.get(keyOf(file, page));
  }

  #remove(key: string): void {
    this.#length -= this.#pages.get(key)?.length ?? 0;
    this.#pages.delete(key);
  }
}

function keyOf(file: string, page: string): string {
  return `${writtenDigest(page)} ${file}`;
}
