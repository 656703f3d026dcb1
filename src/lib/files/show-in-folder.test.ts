import { afterEach, expect, test, vi } from "vitest";
import { showIfLocal } from "./show-in-folder";

afterEach(() => vi.unstubAllGlobals());

test.each([
  ["/home/ada/My%20Plans/B%C3%BCro.txt", "/home/ada/My Plans/Büro.txt"],
  ["/home/ada/Invoice%20#3.pdf", "/home/ada/Invoice #3.pdf"],
  ["/home/ada/a%20b.txt", "/home/ada/a%20b.txt"],
  ["/home/ada/plan.md#goals", "/home/ada/plan.md"],
  ["C:/Users/Ada%20L/plan.md", "C:/Users/Ada L/plan.md"],
  ["file:///home/ada/B%C3%BCro.txt", "/home/ada/Büro.txt"],
])("the link %s shows the file %s", async (link, file) => {
  const showInFolder = vi.fn(async (path: string) => path === file);
  vi.stubGlobal("vyr", { showInFolder });
  expect(await showIfLocal(link)).toBe(true);
  expect(showInFolder).toHaveBeenLastCalledWith(file);
});
