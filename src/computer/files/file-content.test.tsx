// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { FileContent } from "./file-content";

test("an open web page is shown at once while its computer sleeps", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ error: "The computer is asleep" }, { status: 409 }));
  const file = { path: "/workspace/index.html", type: "text", content: '<link rel="stylesheet" href="a.css">' };
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <FileContent owner={{ botId: "b", threadId: "t" }} file={file} viewer="html" />
    </AppStoreContext>,
  );
  await expect.poll(() => document.querySelector("iframe")?.title, { timeout: 1000 }).toBe("index.html");
  vi.unstubAllGlobals();
});
