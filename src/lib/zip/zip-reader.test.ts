import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { readZipEntry, readZipText, zipEntryList } from "./zip-reader";

const NOISE = Uint8Array.from({ length: 200_000 }, (_, index) => Math.sin(index) * 1e9);

/** Overwrites a 16-bit field of the first record in the central directory. */
function patchDirectory(archive: Uint8Array, field: number, value: number): Uint8Array {
  const view = new DataView(archive.buffer);
  view.setUint16(view.getUint32(archive.length - 6, true) + field, value, true);
  return archive;
}

function readFirstText(archive: Uint8Array): Promise<string | undefined> {
  const [entry] = zipEntryList(archive);
  if (!entry) throw new Error("The archive is empty");
  return readZipText(archive, entry);
}

test("lists entries in directory order, also before a comment, and reads stored and deflated ones", async () => {
  const zip = zipSync({ "z/": {}, "z/größe.txt": [strToU8("stored"), { level: 0 }], "noise.bin": NOISE });
  const archive = Buffer.concat([zip, Buffer.alloc(65_535, "c")]);
  const text = { path: "z/größe.txt", size: 6, dir: false };
  const noise = { path: "noise.bin", size: NOISE.length, dir: false };
  expect(zipEntryList(archive).slice(-2)).toEqual([text, noise]);
  expect(zipEntryList(archive)[0]?.dir).toBe(true);
  expect(await readZipText(archive, text)).toBe("stored");
  expect(await readFirstText(zipSync({ "excel.csv": Buffer.from("Käse", "latin1") }))).toBe("Käse");
  expect(Buffer.from((await readZipEntry(archive, noise, NOISE.length)) ?? []).equals(NOISE)).toBe(true);
});

test("rejects what is not a ZIP archive or has a damaged directory", () => {
  expect(() => zipEntryList(strToU8("PK"))).toThrow("not a zip");
  expect(() => zipEntryList(patchDirectory(zipSync({ a: NOISE }), 0, 0))).toThrow("bad central directory");
});

test.each([
  ["binary", () => zipSync({ a: Uint8Array.of(65, 0) })],
  ["over 1 MB", () => zipSync({ a: strToU8("a".repeat(1_000_001)) })],
  ["over 1 MB, though declared smaller", () => patchDirectory(zipSync({ a: strToU8("a".repeat(2e6)) }), 26, 0)],
  ["compressed with an unknown method", () => patchDirectory(zipSync({ a: strToU8("text") }), 10, 12)],
  ["cut short", () => patchDirectory(zipSync({ a: strToU8("some text ".repeat(99)) }), 20, 9)],
])("gives no text for an entry that is %s", async (_, archive) => {
  expect(await readFirstText(archive())).toBeUndefined();
});
