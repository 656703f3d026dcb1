// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { OptionsCard } from "./options-card";

test("a second Enter after an answer does not send the draft in the message box", async () => {
  const pageWith = (answered?: string) => {
    const card = { title: "Which colour?", subtitle: "", options: [], requestId: "r", answered };
    return (
      <AppStoreContext value={createAppStore()}>
        <OptionsCard message={{ id: "q", role: "bot", kind: "options", at: 1, card }} botId="b" />
        <div className="composer-dock">
          <textarea defaultValue="Half a draft" />
        </div>
      </AppStoreContext>
    );
  };
  const isEnterIgnored = async () => {
    const enter = new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true });
    await act(async () => document.activeElement?.dispatchEvent(enter));
    return enter.defaultPrevented;
  };
  const { rerender } = await renderPage(pageWith());
  document.querySelector("textarea")?.focus();
  await isEnterIgnored();
  await rerender(pageWith("Blue"));
  expect(document.activeElement?.textContent).toBe("Half a draft");
  expect([await isEnterIgnored(), await isEnterIgnored()]).toEqual([true, false]);
});
