import { expect, test } from "vitest";
import { matchingFiles } from "./thread-files";

test("lists files whose names start with the query first, then by length of the path", () => {
  const files = ["app/zip.txt", "docs/app-notes.md", "zapp.txt", "other.md", "src\\App.c"].map((rel) => ({
    path: rel,
    rel,
  }));
  const matchingPaths = (query: string) => matchingFiles(files, query).map(({ rel }) => rel);
  expect(matchingPaths(" APP")).toEqual(["src\\App.c", "docs/app-notes.md", "zapp.txt", "app/zip.txt"]);
  expect(matchingPaths("")).toHaveLength(5);
});

test("finds a file from macOS, whose accents are separate characters, by its typed name", () => {
  const file = { path: "/a", rel: "Büro/Übersicht.md".normalize("NFD") };
  expect(matchingFiles([file], "übers")).toEqual([file]);
  const screenshot = { path: "/b", rel: "Screenshot at 9.41.00\u202fAM.png" };
  expect(matchingFiles([screenshot], "9.41.00 am")).toEqual([screenshot]);
});
