// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { BrowserSignIns, signInsText } from "./browser-sign-ins";

test("names three signed-in sites and counts the rest", () => {
  const sites = ["a.com", "b.com", "c.com", "d.com", "e.com"];
  expect(signInsText({ sites, open: false, error: null })).toBe("Signed in: a.com, b.com, c.com +2");
});

test("forgets the sign-ins only after a confirmation that lists them", async () => {
  const signInClear = vi.fn(async () => {});
  vi.stubGlobal("vyr", { localComputer: { signInClear, signInRefresh: async () => {} } });
  const signIns = { sites: ["mail.com", "bank.com"], open: false, error: null };
  await renderPage(<BrowserSignIns signIns={signIns} onChange={() => {}} />);
  await click(button("Clear"));
  expect(signInClear).not.toHaveBeenCalled();
  expect(document.querySelector("[role=alertdialog]")?.textContent).toContain("mail.com, bank.com");
  await click(button("Clear"));
  expect(signInClear).toHaveBeenCalledOnce();
});
