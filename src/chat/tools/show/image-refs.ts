/** At most so many pictures of a page are fetched. */
const LOCAL_IMAGE_REF_LIMIT = 24;

/** How much longer pictures may make a page. */
const IMAGE_INLINE_BUDGET = 25 * 1024 * 1024;

/**
 * Puts something else for the paths of local pictures in a page or its styles: in quotes, as in `src="/workspace/a.png"`,
 * or in `url(/workspace/a.png)`. Its text is also sent into shown pages, so it uses nothing from outside itself.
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

/** The paths of the pictures that a page takes from the bot's computer, in their order. */
export function localImageRefs(page: string): readonly string[] {
  const paths = new Set<string>();
  replaceImageRefs(page, (path) => {
    paths.add(path);
    return undefined;
  });
  return [...paths].slice(0, LOCAL_IMAGE_REF_LIMIT);
}

/** Writes the pictures into the page as far as they fit. */
export function inlineImageRefs(page: string, images: ReadonlyMap<string, string>): string {
  let budget = IMAGE_INLINE_BUDGET;
  return replaceImageRefs(page, (path) => {
    const data = images.get(path);
    if (data === undefined || data.length > budget) return undefined;
    budget -= data.length;
    return data;
  });
}
