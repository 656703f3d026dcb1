import { expect, test } from "vitest";
import { signInsText } from "./browser-sign-ins";

test("names three signed-in sites and counts the rest", () => {
  const sites = ["a.com", "b.com", "c.com", "d.com", "e.com"];
  expect(signInsText({ sites, open: false, error: null })).toBe("Signed in: a.com, b.com, c.com +2");
});
