import { readdirSync, readFileSync } from "node:fs";
import { extname } from "node:path";
import { expect, test, vi } from "vitest";
import { PROVIDER_ICON_MAX_BYTES, readProviderIconFile, validateProviderIcon } from "./provider-icon";
import { sniffImageSize } from "./sniff-image-size";

const TYPES: Readonly<Record<string, string>> = { ".png": "image/png", ".jpg": "image/jpeg", ".webp": "image/webp" };

/** Images that were made with ImageMagick. Each file name contains the image's size in pixels. */
const FILES = readdirSync(new URL("fixtures", import.meta.url)).map((name) => ({
  name,
  type: TYPES[extname(name)] ?? "",
}));

const readFixture = (name: string) => new Uint8Array(readFileSync(new URL(`fixtures/${name}`, import.meta.url)));
const dataUrl = (bytes: Uint8Array, type: string) => `data:${type};base64,${Buffer.from(bytes).toString("base64")}`;
const validateDataUrl = (url: string) => validateProviderIcon({ kind: "custom", dataUrl: url });

test.each(FILES)("$name has the size of its name, unless it is cut short or of another type", ({ name, type }) => {
  const bytes = readFixture(name);
  const [, width, height] = /(\d+)x(\d+)/.exec(name) ?? [];
  expect(sniffImageSize(bytes, type)).toEqual({ width: Number(width), height: Number(height) });
  expect(sniffImageSize(bytes.subarray(0, -1), type)).toBeUndefined();
  expect(sniffImageSize(bytes.subarray(0, 20), type)).toBeUndefined();
  const otherTypes = Object.values(TYPES).filter((other) => other !== type);
  expect(otherTypes.map((other) => sniffImageSize(bytes, other))).toEqual([undefined, undefined]);
});

/** The PNG fixture with another size in its header, padded to `length` bytes before its end. */
function png(width: number, height: number, length = 0): Uint8Array<ArrayBuffer> {
  const original = readFixture("png-37x21.png");
  const padding = new Uint8Array(Math.max(0, length - original.length));
  const bytes = Uint8Array.from([...original.subarray(0, -8), ...padding, ...original.subarray(-8)]);
  new DataView(bytes.buffer).setUint32(16, width);
  new DataView(bytes.buffer).setUint32(20, height);
  return bytes;
}

test("an icon is rejected for its form, its size in bytes, its content and its size in pixels", () => {
  const valid = dataUrl(png(1024, 1), "image/png");
  const checks: readonly [url: string, reason: string | null][] = [
    [valid, null],
    [dataUrl(png(1024, 1024, PROVIDER_ICON_MAX_BYTES), "image/png"), null],
    [dataUrl(png(1024, 1024, PROVIDER_ICON_MAX_BYTES + 1), "image/png"), "Provider icons must be 128 KB or smaller."],
    [`${valid}\n`, "Upload a PNG, JPEG, or WebP image."],
    [`${valid}===`, "Upload a PNG, JPEG, or WebP image."],
    [dataUrl(Buffer.from("<svg/>"), "image/svg+xml"), "Upload a PNG, JPEG, or WebP image."],
    ["data:image/png;base64,AAAAA", "The uploaded image is not valid base64."],
    [
      dataUrl(Buffer.from("<svg/>".repeat(9)), "image/png"),
      "The uploaded image is incomplete or does not match its file type.",
    ],
    [dataUrl(png(1025, 1), "image/png"), "Provider icons must be at most 1024 × 1024 pixels."],
    [dataUrl(png(0, 1), "image/png"), "Provider icons must be at most 1024 × 1024 pixels."],
  ];
  expect(checks.map(([url]) => validateDataUrl(url))).toEqual(checks.map(([, reason]) => reason));
  const presets = ["openrouter", "acme"].map((preset) => validateProviderIcon({ kind: "preset", preset }));
  expect(presets).toEqual([null, "Choose a supported provider icon."]);
});

test("only a picture with a sound header is decoded, and its decoded size counts", async () => {
  const decode = vi.fn(async () => ({ width: 64, height: 64 }));
  const readIconFile = (bytes: Uint8Array<ArrayBuffer>, type: string) =>
    readProviderIconFile(new File([bytes], "icon", { type }), decode);
  const tooLarge = png(1, 1, PROVIDER_ICON_MAX_BYTES + 1);
  await expect(readIconFile(png(1, 1), "image/gif")).rejects.toThrow("Upload a PNG, JPEG, or WebP image.");
  await expect(readIconFile(tooLarge, "image/png")).rejects.toThrow("Provider icons must be 128 KB or smaller.");
  await expect(readIconFile(png(1025, 1), "image/png")).rejects.toThrow(/^Upload a complete .* 1024 × 1024 pixels\.$/);
  expect(decode).not.toHaveBeenCalled();

  const bytes = png(64, 64, 20_000);
  expect(await readIconFile(bytes, "image/png")).toEqual({ kind: "custom", dataUrl: dataUrl(bytes, "image/png") });
  decode.mockResolvedValue({ width: 2000, height: 10 });
  await expect(readIconFile(bytes, "image/png")).rejects.toThrow("Provider icons must be at most 1024 × 1024 pixels.");
});
