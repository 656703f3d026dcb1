import { afterEach, expect, test, vi } from "vitest";
import { takePendingWorkspaceFile } from "@/lib/workspace/open-file";
import { openTouchedFile } from "./open-file";

afterEach(() => vi.unstubAllGlobals());

test.each([
  { path: "/home/ada/tea.md", isHere: true, opensInFilesView: null },
  { path: "/home/ada/tea.md", isHere: false, opensInFilesView: "/home/ada/tea.md" },
  { path: "/workspace/tea.md", isHere: true, opensInFilesView: "/workspace/tea.md" }, // on the cloud computer
])("the Files view opens $path unless it is on this computer ($isHere)", async ({ path, isHere, opensInFilesView }) => {
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("vyr", { showInFolder: async () => isHere });
  await openTouchedFile(path);
  expect(takePendingWorkspaceFile()).toBe(opensInFilesView);
});
