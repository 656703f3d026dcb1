import { afterEach, expect, test } from "vitest";
import { MAX_ATTACHMENT_BYTES, pruneUploadCache, uploadCache } from "./upload-cache";
import { attachmentNameFromUrl, sanitizeUploadName } from "./upload-names";

afterEach(() => uploadCache.clear());

test.each([
  { size: MAX_ATTACHMENT_BYTES + 1, copiedTo: ["t1"], minutes: 16, isKept: false },
  { size: MAX_ATTACHMENT_BYTES + 1, copiedTo: [], minutes: 16, isKept: true },
  { size: MAX_ATTACHMENT_BYTES, copiedTo: ["t1"], minutes: 16, isKept: true },
  { size: 1, copiedTo: [], minutes: 361, isKept: false },
])(
  "$size bytes, copied to $copiedTo, are kept for $minutes minutes: $isKept",
  ({ size, copiedTo, minutes, isKept }) => {
    const bytes = new Uint8Array(size);
    uploadCache.set("a", { name: "a", mime: "text/plain", bytes, at: 0, uploaded: new Set(copiedTo) });
    pruneUploadCache(minutes * 60_000);
    expect(uploadCache.has("a")).toBe(isKept);
  },
);

test.each([
  ['a/b\\c:d*e?f"g<h>i|j\u0007.md', "a_b_c_d_e_f_g_h_i_j_.md"],
  ["  ", "file"],
  ["U\u0308bersicht.pdf", "\u00dcbersicht.pdf"],
  ["Screen Recording at 9.41.00\u202fAM.mov", "Screen Recording at 9.41.00 AM.mov"],
  [`Plan ${"a".repeat(130)} 2026.png`, `Plan ${"a".repeat(94)}_${"a".repeat(11)} 2026.png`],
  [`${"計".repeat(90)}.csv`, `${"計".repeat(62)}_${"計".repeat(16)}.csv`], // the result must fit into 255 bytes
])("%s is stored as %s", (name, stored) => {
  expect(sanitizeUploadName(name)).toBe(stored);
});

test.each([
  ["/api/attachments/0b9d-1f.png", "0b9d-1f.png"],
  ["/api/attachments/0b9d.jpeg", undefined],
  ["/api/attachments/0b9d.png?size=1", undefined],
  ["/api/files/0b9d.png", undefined],
])("%s names %s", (url, name) => {
  expect(attachmentNameFromUrl(url)).toBe(name);
});
