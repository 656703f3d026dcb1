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

test.each([
  { html: "<p>Reply</p>", copied: "daylight" },
  { html: '<p class="bg-bubble-user">Own message</p>', copied: "linen" }, // white on black in Daylight
])("$html is copied in the light skin $copied, and the page keeps its own", async ({ html, copied }) => {
  setAppSkin("midnight");
  followAppSkin();
  document.body.innerHTML = html;
  document.getSelection()?.selectAllChildren(document.body);
  dispatchEvent(new Event("copy"));
  expect(document.body.dataset.skin).toBe(copied);
  expect(document.documentElement.dataset.skin).toBe("midnight"); // framed pages and design mode follow it
  await new Promise(requestAnimationFrame);
  expect(document.body.dataset.skin).toBeUndefined();
});
