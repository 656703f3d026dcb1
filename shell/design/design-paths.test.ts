import { win32 } from "node:path";
import { expect, test } from "vitest";
import { type FileSystem, insideFolder } from "./design-paths";

const systemError = (code: string) => Object.assign(new Error(code), { code });

const WINDOWS_ENTRIES = new Map([
  [String.raw`c:\work\design`, "folder"],
  [String.raw`c:\work\design\assets`, "junction"],
  [String.raw`c:\work\design\artboards`, "file"],
]);

const windows: FileSystem = {
  path: win32,
  async lstat(entry) {
    const kind = WINDOWS_ENTRIES.get(entry.toLowerCase());
    if (!kind) throw systemError("ENOENT");
    return { isSymbolicLink: () => kind === "junction", isDirectory: () => kind === "folder" };
  },
  mkdir: () => Promise.reject(systemError("EROFS")),
  realpath: async (entry) => win32.resolve(entry).toLowerCase(),
};

test.each([
  ["C:/Work/design/design.json", String.raw`C:\Work\design\design.json`],
  ["C:/Work/missing/a.json", String.raw`C:\Work\missing\a.json`],
  ["C:/Work", "Orvane only saves inside the design's folder"],
  ["C:/Work/../Other/a.json", "Orvane only saves inside the design's folder"],
  ["D:/Work/design/design.json", "Orvane only saves inside the design's folder"],
  ["C:/Work/design/assets/a.png", "design/assets is a link to another folder; Orvane won't save through it"],
  ["C:/Work/design/artboards/a.json", "design/artboards is not a folder"],
])("on Windows, checking %s against c:/work gives %s", async (file, outcome) => {
  expect(await insideFolder("c:/work", file, { system: windows }).catch((error) => error.message)).toBe(outcome);
});
