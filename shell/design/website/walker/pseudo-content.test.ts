import { expect, test } from "vitest";
import { pseudoContent } from "./pseudo-content";

const sources = { attr: (name: string) => (name === "data-label" ? "New" : ""), count: () => 27 };

test.each([
  [String.raw`"\201C"`, "“"],
  [String.raw`"\e900 "`, "\ue900"],
  [
    String.raw`"\d800 a\
b\"" '"'`,
    '\ufffdab""',
  ],
  [`"shown" / "read aloud"`, "shown"],
  ["open-quote no-close-quote close-quote", "“”"],
  [`counter(item) ". "`, "27. "],
  ["counter(item, lower-alpha)", "aa"],
  [`counters(item, ", (", upper-roman) ")"`, "XXVII)"],
  ["counter(item, decimal-leading-zero)", "27"],
  [`attr(data-label) attr(missing string, "x")`, "New"],
  [`linear-gradient(red, "a") "b"`, "b"],
  [`"never closed`, "never closed"],
])("reads the words of %s", (value, text) => {
  expect(pseudoContent(value, sources)).toEqual({ text, url: "" });
});

test("reads the first picture", () => {
  const value = String.raw`url("data:image/svg+xml,(%22)\"") url(https://site.example/b.png) "b"`;
  expect(pseudoContent(value)).toEqual({ text: "b", url: `data:image/svg+xml,(%22)"` });
  expect(pseudoContent("url(https://site.example/a.png)").url).toBe("https://site.example/a.png");
});
