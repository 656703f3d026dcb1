import { expect, test } from "vitest";
import { CATALOG } from "./catalog";

// Detects skill files whose front matter was damaged: Markdown formatters without support for it convert it to a rule
// and a heading.
test.each(CATALOG)("$name has a sentence as its description", ({ description }) => {
  expect(description).toMatch(/^[A-Z].+\.$/);
});
