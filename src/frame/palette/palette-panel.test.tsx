// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { fill, renderPage } from "@/ui/test-page";
import { PalettePanel } from "./palette-panel";

afterEach(() => vi.unstubAllGlobals());

test("a search that failed does not pass for one without matches", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ error: "Out of reach" }, { status: 502 }));
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <PalettePanel onClose={() => {}} />
    </AppStoreContext>,
  );
  await fill("tea");
  await vi.waitFor(() => expect(document.querySelector("[role=status]")?.textContent).toContain("Out of reach"));
});
