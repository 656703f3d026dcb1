import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { saveDownload } from "./save-download";

test("downloads of one name at the same time all arrive, and a failed one leaves nothing", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-downloads-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const download = (content: string, name = "../..\\report.csv") => ({
    suggestedFilename: () => name,
    saveAs: (path: string) => writeFile(path, content),
  });
  const paths = await Promise.all(["a", "b", "c"].map((content) => saveDownload(download(content), folder)));
  expect(paths.map((path) => readFileSync(path, "utf8"))).toEqual(["a", "b", "c"]);
  const broken = { ...download("", "broken.zip"), saveAs: () => Promise.reject(new Error("cancelled")) };
  await expect(saveDownload(broken, folder)).rejects.toThrow("cancelled");
  expect(readdirSync(folder).sort()).toEqual(["report (2).csv", "report (3).csv", "report.csv"]);
});
