import { expect, test } from "vitest";
import { CATALOG } from "./catalog";

// Markdown formatters without support for front matter convert it to a rule and a heading.
test.each(CATALOG)("$name has a sentence as its description", ({ description }) => {
  expect(description).toMatch(/^[A-Z].+\.$/);
});
