// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { followAppSkin, setAppSkin } from "./skins";

test("a dark skin is printed in its light counterpart, and a light one as it is", () => {
  followAppSkin();
  const skin = () => document.documentElement.dataset.skin;
  for (const [chosen, printed] of [["graphite", "linen"] as const, ["lagoon", "lagoon"] as const]) {
    setAppSkin(chosen);
    dispatchEvent(new Event("beforeprint"));
    expect(skin()).toBe(printed);
    dispatchEvent(new Event("afterprint"));
    expect(skin()).toBe(chosen);
  }
});
