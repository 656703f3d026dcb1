import { expect, test } from "vitest";
import { type ImageServiceInstallation, imageServiceAccountSummary, matchesQuarnelSearch } from "./image-service";

test.each<[ImageServiceInstallation, string]>([
  [{}, "Quarnel connected"],
  [
    { accountLabel: "Ada", account: { email: "a@b.c", plan: "Pro", credits: 12500 } },
    "Ada · Pro plan · 12,500 credits",
  ],
  [{ account: { email: "a@b.c", credits: 0 } }, "a@b.c · 0 credits"],
])("the summary of %j is %s", (installation, summary) => {
  expect(imageServiceAccountSummary(installation)).toBe(summary);
});

test.each([
  ["", true],
  [" VIDEO ", true],
  ["voice gen", true],
  ["slack", false],
])("a search for %j shows the service: %s", (search, isShown) => {
  expect(matchesQuarnelSearch(search)).toBe(isShown);
});
