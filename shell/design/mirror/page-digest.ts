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

/** Returns the digest of the layers that a page was written with, or undefined if it contains none. */
export function writtenDigest(page: string): string | undefined {
  return DIGEST.exec(page)?.[1];
}

export function digestOf(page: string): string {
  return createHash("sha256").update(pageBody(page)).digest("hex").slice(0, 16);
}

/** The limit for the total length of the stored pages, in characters. */
const MAX_KEPT_LENGTH = 8_000_000;

/**
 * Stores recent versions of the pages by their digest. Another program may edit a version that it read some time ago,
 * and its changes can only be determined by comparison with that version.
 */
export class PageVersions {
  readonly #pages = new Map<string, string>();
  #length = 0;

  /** Stores a page that was written or read. Replaces a stored version with the same digest. */
  store(file: string, page: string): void {
    const key = keyOf(file, page);
    this.#remove(key);
    this.#pages.set(key, page);
    this.#length += page.length;
    for (const oldest of this.#pages.keys()) {
      if (this.#length <= MAX_KEPT_LENGTH) break;
      this.#remove(oldest);
    }
  }

  /** Returns the version on which a changed page is based, or undefined if it is no longer stored. */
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
