// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeSteps } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { LivePortal } from "./live-portal";

test("after a turn, a shown file has the changes of commands, and stays if the computer was stopped", async () => {
  const respond = vi.fn((_address: string) => Response.json({ type: "text", content: "Draft" }));
  vi.stubGlobal("fetch", async (address: string) => respond(address));
  const tools = [
    { name: "write", ok: true, input: "a.txt\n\nDraft" },
    { name: "bash", ok: true, input: "sed -i s/Draft/Final/ *.txt" },
  ];
  const store = createAppStore();
  const portal = (busy: boolean) => (
    <AppStoreContext value={store}>
      <LivePortal bot={fakeBot("b", { busy, messages: fakeSteps(tools) })} />
    </AppStoreContext>
  );
  const shownText = () => document.querySelector('[aria-label="Code window"]')?.textContent;
  const page = await renderPage(portal(true));
  await vi.waitFor(() => expect(shownText()).toContain("Draft"));

  respond.mockImplementation(() => Response.json({ type: "text", content: "Final" }));
  await page.rerender(portal(false));
  await vi.waitFor(() => expect(shownText()).toContain("Final"));

  await page.rerender(portal(true));
  respond.mockClear().mockImplementation(() => Response.json({ error: "The computer is asleep" }, { status: 409 }));
  await page.rerender(portal(false));
  expect(respond.mock.calls.flat()).toContainEqual(expect.stringContaining("a.txt&wake=0"));
  expect(shownText()).toContain("Final");
  await page.unmount();
  vi.unstubAllGlobals();
});
