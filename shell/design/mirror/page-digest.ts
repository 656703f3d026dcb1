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
