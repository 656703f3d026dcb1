// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend, shownError } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { DeploymentsScreen } from "./deployments-screen";

const SITE = { botId: "b", botName: "Bo", slug: "site", name: "Site", status: "active", url: "http://site/" };

const renderScreen = () =>
  renderPage(
    <AppStoreContext value={createAppStore()}>
      <DeploymentsScreen onBack={() => {}} />
    </AppStoreContext>,
  );
const waitForText = (text: string) => act(() => vi.waitFor(() => expect(document.body.textContent).toContain(text)));

test("an operation goes on when the screen is left: it shows on return, and a notice tells why it failed", async () => {
  const { take } = installFakeBackend();
  const page = await renderScreen();
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [SITE] }));
  await act(() => vi.waitFor(() => button("Redeploy Site")));
  await click(button("Redeploy Site"));
  await page.unmount();

  const again = await renderScreen();
  expect(button("Redeploy Site").textContent).toBe("Deploying…");
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [SITE] }));
  await again.unmount();
  (await take("POST /api/bots/b/apps/site/redeploy")).respond({ error: "The build failed" }, 502);
  (await take("GET /api/bots/b/apps")).respond({ apps: [SITE] });
  await vi.waitFor(() => expect(shownError()).toBe("The build failed"));
  expect(shownNotices.get().notices.at(-1)?.title).toBe("Redeploy Site");
});

test("what was typed into the configuration survives a closed editor, and changes only its own fields", async () => {
  const { take } = installFakeBackend();
  await renderScreen();
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [SITE] }));
  const build = { command: "", outDir: "" };
  const config = {
    name: "Site",
    enabled: true,
    framework: "",
    domains: [],
    build,
    env: [
      { key: "COLOUR", value: "red" },
      { key: "OLD", value: "1" },
    ],
    effectiveDomains: [],
    source: { type: "tar" },
  };
  const nameField = () => document.querySelector<HTMLInputElement>('[role="dialog"] input');
  const openEditor = async () => {
    await click(button("Edit Site"));
    await act(async () => (await take("GET /api/bots/b/apps/site/config")).respond({ config }));
    await act(() => vi.waitFor(() => expect(nameField()).toBeTruthy()));
  };
  await openEditor();
  await fill("Orchard", nameField());
  await click(button("Close editor"));
  await openEditor();
  expect(nameField()?.value).toBe("Orchard");
  await click(button("Cancel"));
  await openEditor();
  expect(nameField()?.value).toBe("Site");

  await fill("Orchard", nameField());
  await click(button("Remove OLD"));
  await click(button("Add"));
  await fill("MINE", document.querySelector<HTMLInputElement>('[aria-label="Variable 2 name"]'));
  await click(button("Save"));
  const addedByBot = { key: "ADDED_BY_BOT", value: "2" };
  const env = [{ key: "COLOUR", value: "green" }, { key: "OLD", value: "1" }, addedByBot];
  const changedElsewhere = { ...config, framework: "astro", env };
  await act(async () => (await take("GET /api/bots/b/apps/site/config")).respond({ config: changedElsewhere }));
  const { body, respond } = await take("PATCH /api/bots/b/apps/site/config");
  expect(body).toEqual({
    config: { ...changedElsewhere, name: "Orchard", env: [env[0], { key: "MINE", value: "" }, addedByBot] },
  });
  await act(async () => respond(body));
});

test("an app whose stop got no response is shown as stopped, not as failed", async () => {
  const { take } = installFakeBackend();
  await renderScreen();
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [SITE] }));
  await act(() => vi.waitFor(() => button("Stop Site")));
  await click(button("Stop Site"));
  await click(button("Stop site"));
  await act(async () => (await take("POST /api/bots/b/apps/site/stop")).respond({ error: "No response" }, 502));
  await act(async () => (await take("GET /api/bots/b/apps")).respond({ apps: [{ ...SITE, status: "stopped" }] }));
  await waitForText("Stopped");
  expect(document.body.textContent).not.toContain("No response");
});

test("an app that is deleted during a slow refresh does not come back", async () => {
  const { take } = installFakeBackend();
  await renderScreen();
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [SITE] }));
  await act(() => vi.waitFor(() => button("Delete Site")));

  await click(button("Refresh deployments"));
  const refresh = await take("GET /api/deployments");
  await click(button("Delete Site"));
  await click(button("Delete and take down"));
  await act(async () => (await take("DELETE /api/bots/b/apps/site")).respond({}));
  await waitForText("Nothing deployed yet");

  await act(async () => refresh.respond({ apps: [SITE] }));
  const repeated = await take("GET /api/deployments");
  expect(document.body.textContent).toContain("Nothing deployed yet");
  await act(async () => repeated.respond({ apps: [] }));
});

test("the time since a deployment goes on while the screen stays open", async () => {
  const { take } = installFakeBackend();
  const page = await renderScreen();
  await act(async () => (await take("GET /api/deployments")).respond({ apps: [{ ...SITE, deployedAt: new Date() }] }));
  await waitForText("Deployed just now");
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 10 * 60_000 });
  await act(async () => document.dispatchEvent(new Event("visibilitychange")));
  vi.useRealTimers();
  expect(document.body.textContent).toContain("Deployed 10 min ago");
  await page.unmount();
});
