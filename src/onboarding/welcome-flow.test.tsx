// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { botDraftId } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { keepInput } from "@/lib/drafts/kept-input";
import type { WelcomeStep } from "@/lib/onboarding/welcome-steps";
import type { Bot } from "@/lib/records/bot";
import { currentIdentity, type Identity } from "@/lib/session/identity";
import { AppStoreProvider } from "@/store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { button, click, fill, press, renderPage } from "@/ui/test-page";
import { WelcomeFlow } from "./welcome-flow";

vi.mock("@/lib/session/identity", { spy: true });

const JUNO = fakeBot("b1", { name: "Juno" });
const onDone = vi.fn();

let backend: ReturnType<typeof installFakeBackend>;
let page: Awaited<ReturnType<typeof renderPage>>;
beforeEach(() => {
  localStorage.clear();
  keepInput("welcome: about you", undefined);
  onDone.mockClear();
  backend = installFakeBackend();
});
afterEach(async () => {
  await page.unmount();
  vi.unstubAllGlobals();
});

const flow = (step: WelcomeStep, bot?: Bot) => (
  <AppStoreProvider>
    <WelcomeFlow initialBeat={step} bot={bot} onDone={onDone} />
  </AppStoreProvider>
);
const pageText = () => document.body.textContent;
const field = () => document.querySelector("input");

async function respondTo(route: string, json: object, status = 200) {
  const request = await backend.take(route);
  await act(async () => request.respond(json, status));
  return request.body;
}

async function loadBots(bots: readonly Bot[]): Promise<void> {
  await act(async () => backend.source().onopen?.());
  await respondTo("GET /api/bots", { bots, groups: [] });
}

test("a name that is typed before the bot has loaded is kept and saved", async () => {
  page = await renderPage(flow("bot"));
  await fill("Pip");
  await press("Enter");
  expect(button("Continue").getAttribute("aria-busy")).toBe("true");
  await page.rerender(flow("bot", JUNO));
  expect(field()?.value).toBe("Pip");
  await press("Enter");
  expect(await respondTo("PATCH /api/bots/b1", { bot: { ...JUNO, name: "Pip" } })).toEqual({ name: "Pip" });
  expect(pageText()).toContain("Getting to know you");
});

test("what is typed about the bot stays on the way back, and a saved instruction can be replaced", async () => {
  page = await renderPage(flow("bot", JUNO));
  const instruction = () => document.querySelectorAll<HTMLInputElement>("input:not([type=radio])")[1];
  await fill("Pip");
  await fill("Be brief.", instruction());
  await click(button("Back"));
  await click(button("Continue"));
  expect([field()?.value, instruction()?.value]).toEqual(["Pip", "Be brief."]);
  await click(button("Continue"));
  await respondTo("GET /api/bots/b1/soul", { soul: "" });
  await respondTo("PATCH /api/bots/b1", { bot: { ...JUNO, name: "Pip" } });
  await click(button("Back"));
  expect(instruction()?.value).toBe("Be brief.");
  await fill("Explain everything.", instruction());
  await click(button("Continue"));
  await respondTo("GET /api/bots/b1/soul", { soul: "You are Pip.\n\nBe brief.\n\nAsk first." });
  const { soul } = await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  expect(soul).toBe("You are Pip.\n\nExplain everything.\n\nAsk first.");
});

test("the name is saved once, and not by the Enter of an input method", async () => {
  page = await renderPage(flow("hello"));
  await fill("Ada");
  await press("Enter", { isComposing: true });
  await press("Escape", { isComposing: true });
  await press("Enter");
  await press("Enter");
  expect(backend.requests.filter(({ route }) => route === "PUT /api/config")).toHaveLength(1);
  await respondTo("PUT /api/config", { error: "Storage is full" }, 500);
  expect([field()?.value, pageText()]).toEqual(["Ada", expect.stringContaining("Couldn't save your details.")]);
  expect(onDone).not.toHaveBeenCalled();
});

test("an area to help with counts once it is typed, and stays on the way back", async () => {
  page = await renderPage(flow("you", JUNO));
  const ownArea = () => document.querySelector<HTMLInputElement>('[aria-label="Something else to help with"]');
  await fill("Taxes", ownArea());
  await click(button("Continue"));
  expect(pageText()).toContain("First up: Taxes.");
  await click(button("Back"));
  expect(ownArea()?.value).toBe("Taxes");
});

test("Enter does not send the prepared half sentence before the user has completed it", async () => {
  page = await renderPage(flow("you", JUNO));
  await click(button("Writing"));
  await click(button("Continue"));
  await click(button("Looks right — let's go"));
  await respondTo("GET /api/bots/b1/soul", { soul: "" });
  await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce());
  const { text } = readDraft(botDraftId(JUNO.id, JUNO.threadId));
  const onSend = vi.fn();
  await page.rerender(
    <div className="composer-dock">
      <textarea defaultValue={text} onKeyDown={onSend} />
    </div>,
  );
  const composer = document.querySelector("textarea");
  composer?.focus();
  await press("Enter");
  expect(onSend).not.toHaveBeenCalled();
  if (composer) composer.value += "a poem";
  await press("Enter");
  expect(onSend).toHaveBeenCalledOnce();
});

test("without a bot, nothing claims to be saved", async () => {
  page = await renderPage(flow("bot"));
  await loadBots([]);
  await vi.waitFor(() => expect(pageText()).toContain("No bots yet.")); // the store publishes once per frame
  await click(button("Continue"));
  await fill("Ada");
  await click(button("Continue"));
  expect(pageText()).toContain("I'll call you Ada.");
  expect(pageText()).not.toContain("Saved to");
  await click(button("Looks right — let's go"));
  expect(onDone).toHaveBeenCalledOnce();
});

test("answers given before the bots have loaded are saved once they have", async () => {
  page = await renderPage(flow("you"));
  await fill("Ada");
  await click(button("Continue"));
  await click(button("Finish anyway"));
  expect(onDone).toHaveBeenCalledOnce();
  await loadBots([JUNO]);
  await respondTo("GET /api/bots/b1/soul", { soul: "Be brief." });
  const { soul } = await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  expect(soul).toMatch(/^Be brief\.[\s\S]*Call them Ada\./);
});

test("a save that ends after the user went back does not move the flow", async () => {
  page = await renderPage(flow("bot", JUNO));
  await fill("Pip");
  await click(button("Continue"));
  await click(button("Back"));
  await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  expect(pageText()).toContain("Your phone");
  await press("Escape");
  expect(onDone).toHaveBeenCalledOnce();
  expect(localStorage.getItem("vym-email-gate")).toBe("submitted");
  expect(await respondTo("PUT /api/config", {})).toMatchObject({ onboarding: { version: 1 } });
});

test("Escape ends the flow, but the answers show again when it is replayed", async () => {
  page = await renderPage(flow("you", JUNO));
  await fill("Ada");
  await press("Escape");
  expect(onDone).toHaveBeenCalledOnce();
  await page.unmount();
  page = await renderPage(flow("you", JUNO));
  expect(field()?.value).toBe("Ada");
});

test("what the last step calls saved is saved, even if the user skips the rest", async () => {
  page = await renderPage(flow("you", JUNO));
  await fill("Ada");
  await click(button("Continue"));
  expect(pageText()).toContain("Saved to Juno's instructions.");
  await press("Escape");
  await page.rerender(null);
  await respondTo("GET /api/bots/b1/soul", { soul: "Be brief." });
  const { soul } = await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  expect(soul).toMatch(/^Be brief\.[\s\S]*Call them Ada\./);
});

test("a struck line leaves the instructions, also if the user then changes another answer", async () => {
  page = await renderPage(flow("you", JUNO));
  await fill("Ada");
  await click(button("Continue"));
  await click(button("Forget: I'll call you Ada."));
  await click(button("Back"));
  await click(button("Short and to the point"));
  await click(button("Continue"));
  await click(button("Looks right — let's go"));
  const about = "<!-- about-you -->\n## About the person I work for\n- Call them Ada.\n- They work as: a baker.";
  await respondTo("GET /api/bots/b1/soul", { soul: `${about}\n<!-- /about-you -->` });
  const { soul } = await respondTo("PATCH /api/bots/b1", { bot: JUNO });
  expect(String(soul).match(/^- .*/gm)).toEqual([
    "- They like updates short and to the point.",
    "- They work as: a baker.",
  ]);
});

test("a name that was typed before Escape does not replace the bot's newer name when the flow is replayed", async () => {
  page = await renderPage(flow("bot", JUNO));
  await fill("Pip");
  await press("Escape");
  await page.unmount();
  page = await renderPage(flow("bot", { ...JUNO, name: "Zoe" }));
  expect(field()?.value).toBe("Zoe");
});

test.each(["member", "admin"])(
  "an invited %s does not set up the account's first bot, which is somebody else's",
  async (role) => {
    const identity: Identity = {
      ...{ kind: "hosted", userId: "ben", email: "ben@example.com", projectId: undefined },
      accounts: [{ account_id: "a1", name: "Ada's", role }],
    };
    vi.mocked(currentIdentity).mockReturnValue(identity);
    page = await renderPage(flow("phone", JUNO));
    await click(button("Continue"));
    expect(onDone).toHaveBeenCalledOnce();
    vi.mocked(currentIdentity).mockReset();
  },
);
