// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { WorkspaceFile } from "@/lib/workspace/workspace-file";
import { useFileRead } from "./use-file-read";

const { read } = vi.hoisted(() => ({ read: vi.fn() }));
vi.mock("@/lib/workspace/workspace-file", () => ({ readWorkspaceFile: read }));
vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

const PICTURE: WorkspaceFile = {
  path: "a.png",
  type: "binary",
  encoding: "base64",
  content: "AAAA",
  mimeType: "image/png",
};

function Reader() {
  return useFileRead({ botId: "b", threadId: "t" }, "/workspace/a.png").url;
}

test.each([true, false])("leaves no object URL behind (rendered before the window closed: %s)", async (isRendered) => {
  const urls = new Set<string>();
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => {
    urls.add("blob:a");
    return "blob:a";
  });
  vi.spyOn(URL, "revokeObjectURL").mockImplementation((url) => void urls.delete(url));
  let respond = () => {};
  read.mockReturnValue(new Promise((resolve) => (respond = () => resolve(PICTURE))));
  const container = document.createElement("div");
  const root = createRoot(container);
  await act(async () => root.render(<Reader />));

  if (isRendered) await act(async () => respond());
  expect(container.textContent).toBe(isRendered ? "blob:a" : "");
  await act(async () => {
    respond();
    await Promise.resolve();
    root.unmount();
  });
  expect(urls.size).toBe(0);
});
