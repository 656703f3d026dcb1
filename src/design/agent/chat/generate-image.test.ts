import { expect, test } from "vitest";
import { generatedImageName } from "./generate-image";

test.each([
  ["A sunlit studio desk with a laptop and plants", "a-sunlit-studio-desk-with"],
  ["¿…?", "image"],
  [`${"x".repeat(39)} y`, "x".repeat(39)],
])("a picture of “%s” is named after it", (description, stem) => {
  expect(generatedImageName(description)).toMatch(new RegExp(`^${stem}-[0-9a-z]{4}\\.png$`));
});
