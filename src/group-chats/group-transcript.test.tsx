// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { GroupTranscript } from "./group-transcript";

afterEach(() => vi.unstubAllGlobals());

test("while a command runs that the user has allowed, the bot's status names it", async () => {
  installFakeBackend();
  const from = { botId: "ada", name: "Ada", color: "green", threadId: "seat" };
  const card = { title: "", subtitle: "npm test", options: [], requestId: "p", tool: "bash", answered: "Allow" };
  const messages: readonly ChatMessage[] = [
    { id: "1", at: 1, role: "user", kind: "text", text: "@Ada test it" },
    { id: "2", at: 2, role: "bot", kind: "activity", tool: { name: "bash", spoken: "Ran a command" }, from },
    { id: "3", at: 3, role: "bot", kind: "options", card, from },
  ];
  const group = fakeGroup("g", { memberIds: ["ada"], busyBotId: "ada", working: true, messages });
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <GroupTranscript group={group} members={[fakeBot("ada", { name: "Ada" })]} isPhone={false} />
    </AppStoreContext>,
  );
  expect(document.querySelector("p[aria-live]")?.textContent).toBe("Running a command");
});
