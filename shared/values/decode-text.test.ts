import { expect, test } from "vitest";
import { decodeText } from "./decode-text";

test.each([
  { locale: "ja-JP", bytes: [0x96, 0xbc, 0x91, 0x4f, 0x2c, 0x83, 0x65, 0x83, 0x58, 0x83, 0x67], text: "名前,テスト" },
  { locale: "zh-CN", bytes: [0xd0, 0xd5, 0xc3, 0xfb, 0x2c, 0x31], text: "姓名,1" },
  { locale: "zh-TW", bytes: [0xa9, 0x6d, 0xa6, 0x57, 0x2c, 0x31], text: "姓名,1" },
  { locale: "uk", bytes: [0xb2, 0xec, 0x27, 0xff, 0x3b, 0x31], text: "Ім'я;1" },
  { locale: "pl-PL", bytes: [0xb3, 0xf3, 0x64, 0x9f], text: "łódź" },
  { locale: "de-DE", bytes: [0x4b, 0xe4, 0x73, 0x65, 0x3b, 0x80], text: "Käse;€" },
  { locale: "ja-JP", bytes: [0x4d, 0xfc, 0x6c, 0x6c, 0x65, 0x72], text: "Müller" }, // not valid in the Japanese code page
  { locale: "ja-JP", bytes: [...Buffer.from("名前")], text: "名前" },
])("decodes the CSV files that Excel writes in $locale: $text", ({ locale, bytes, text }) => {
  expect(decodeText(Uint8Array.from(bytes), locale)).toBe(text);
});
