/** The maximum number of images fetched for one page. */
const LOCAL_IMAGE_REF_LIMIT = 24;

/** The maximum number of characters that inlined images may add to a page. */
const IMAGE_INLINE_BUDGET = 25 * 1024 * 1024;

/**
 * Replaces local image paths in HTML or CSS, either quoted (`src="/workspace/a.png"`) or in `url(/workspace/a.png)`.
 * This function is serialised into framed pages, so it must not reference anything outside itself.
 */
export function replaceImageRefs(text: string, dataOf: (path: string) => string | undefined): string {
  const pattern =
    /(["'`])(\/(?!\/)(?:(?!\1)[^\r\n]){0,2048}?\.(?:png|jpe?g|gif|webp|avif|svg|bmp|ico))\1|url\(\s*(\/(?!\/)[^\s"'`()]{0,2048}?\.(?:png|jpe?g|gif|webp|avif|svg|bmp|ico))\s*\)/gi;
  return text.replace(pattern, (whole: string, quote?: string, quoted?: string, inUrl?: string) => {
    const data = dataOf(quoted ?? inUrl ?? "");
    if (data === undefined) return whole;
    return quote ? quote + data + quote : `url(${data})`;
  });
}

/** The distinct local image paths in a page, in document order. */
export function localImageRefs(page: string): readonly string[] {
  const paths = new Set<string>();
  replaceImageRefs(page, (path) => {
    paths.add(path);
    return undefined;
  });
  return [...paths].slice(0, LOCAL_IMAGE_REF_LIMIT);
}

/** Replaces image paths with data URLs, within `IMAGE_INLINE_BUDGET`. */
export function inlineImageRefs(page: string, images: ReadonlyMap<string, string>): string {
  let budget = IMAGE_INLINE_BUDGET;
  return replaceImageRefs(page, (path) => {
    const data = images.get(path);
    if (data === undefined || data.length > budget) return undefined;
    budget -= data.length;
    return data;
  });
}
