import { expect, test } from "vitest";
import { CATALOG } from "./catalog";

// A Markdown formatter that does not know front matter turns it into a rule and a heading.
test.each(CATALOG)("$name has a sentence as its description", ({ description }) => {
  expect(description).toMatch(/^[A-Z].+\.$/);
});
