import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { pictureName } from "../capture/picture-name";
import { imageSource, urlsIn } from "./layer-style";

/** Stores a picture with the design and returns its `assets/…` source. */
export type SavePicture = (name: string, bytes: Uint8Array) => Promise<string>;

const DATA_URL = /^data:image\/([\w.+-]+)(?:;(?!base64,)[\w=-]+)*(;base64)?,(.*)$/is;
/** The maximum length of a data URL in a style, whose values the design format limits. Longer ones become files. */
const MAX_DATA_URL_IN_STYLE = 1000;
/** The maximum length of any other data URL in a board, whose file is limited too. */
const MAX_DATA_URL = 30_000;

/**
 * Stores the images that a board cannot load from their own URLs, and replaces their sources in the snapshot. The
 * snapshot comes from a website, so it is not trusted. Returns the names of images that could not be stored.
 */
export async function storePictures(snapshot: unknown, maxHeight: number, save: SavePicture): Promise<string[]> {
  if (!isRecord(snapshot)) return [];
  const files = isRecord(snapshot.files) ? snapshot.files : {};
  const stored = new Map<string, Promise<string | undefined>>();
  const missing = new Set<string>();

  const storeOnce = (address: string): Promise<string | undefined> => {
    const known = stored.get(address);
    if (known) return known;
    const content = /^data:/i.test(address) ? address : Object.hasOwn(files, address) ? files[address] : undefined;
    const source = saveDataUrl(pictureName(address), content, save).catch(ignored("the notice names it as missing"));
    stored.set(address, source);
    return source;
  };
  const storeSource = async (address: string) => {
    const source = await storeOnce(address);
    if (!source) missing.add(pictureName(address));
    return source ?? address;
  };

  // A stack of records, because a deeply nested page would exceed the call stack.
  const open: unknown[] = [snapshot.root];
  while (open.length > 0) {
    const record = open.pop();
    if (!isRecord(record) || (typeof record.y === "number" && record.y >= maxHeight)) continue;
    const { src } = record;
    const needsFile = typeof src === "string" && src && !(imageSource(src) && src.length <= MAX_DATA_URL);
    if (needsFile) Object.assign(record, { src: await storeSource(src) });
    const background = isRecord(record.s) ? record.s["background-image"] : undefined;
    if (typeof background === "string") {
      let css = background;
      for (const address of urlsIn(background).filter((url) => url && !canStayInStyle(url)))
        css = css.split(address).join(await storeSource(address));
      Object.assign(record.s ?? {}, { "background-image": css });
    }
    open.push(record.bd, ...(Array.isArray(record.k) ? record.k : []));
  }
  return [...missing];
}

function canStayInStyle(address: string): boolean {
  return imageSource(address) !== undefined && !(/^data:/i.test(address) && address.length > MAX_DATA_URL_IN_STYLE);
}

async function saveDataUrl(name: string, url: unknown, save: SavePicture): Promise<string | undefined> {
  const [, type, isBase64, content] = (typeof url === "string" && DATA_URL.exec(url)) || [];
  if (!type || content === undefined) return undefined;
  // Drawings in style sheets often contain plain percent signs, such as `width="100%"`.
  const encoded = content.replace(/\\(["\\])/g, "$1").replace(/%(?![\da-f]{2})/gi, "%25");
  const bytes = isBase64 ? Buffer.from(content, "base64") : Buffer.from(decodeURIComponent(encoded));
  const extension = type.toLowerCase().replace("svg+xml", "svg");
  return save(`${name.replace(/\.\w+$/, "")}.${extension}`, bytes);
}
