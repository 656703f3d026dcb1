import { expect, test } from "vitest";
import { maskKey } from "./connection-texts";
import { designSkinFor } from "./use-design-appearance";

test.each([
  ["orvane", "midnight", "light", null],
  ["light", "midnight", null, "daylight"],
  ["light", "linen", null, null],
  ["dark", "linen", null, "graphite"],
  ["code", "midnight", null, null],
  ["code", "midnight", "light", "daylight"],
] as const)(
  "with the appearance %s, an app in %s and code mode in %s, design wears %s",
  (appearance, app, code, skin) => {
    expect(designSkinFor(appearance, app, code)).toBe(skin);
  },
);

test("a key is never shown whole", () => {
  expect(["", "12345678", "123456789"].map(maskKey)).toEqual(["", "••••••••", "1234••••••••••••"]);
});
