// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { WorkspacesSection } from "./workspaces-section";

afterEach(() => vi.unstubAllGlobals());

test("a list of workspaces that could not be loaded can be loaded again", async () => {
  const environments = [{ id: "acme", name: "Acme", origin: "https://acme.example" }];
  const state = vi
    .fn(async () => ({ activeId: "local", environments, localOrigin: "", remote: false }))
    .mockRejectedValueOnce(new Error("The shell is busy"));
  vi.stubGlobal("vyr", { environments: { state, onOpenSettings: () => () => {} } });
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <WorkspacesSection />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain("Saved workspaces could not be loaded.");
  await click(button("Try again"));
  expect(document.body.textContent).toContain("Acme");
});
