import { Suspense, useEffect } from "react";
import { ConnectorsPanelHost, ImageServiceCard } from "@/connectors";
import type { ConnectorAccount, ConnectorCatalogCard, ConnectorState } from "@/lib/connectors/connector-state";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPost } from "@/orvane/backend/router/router";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import { SAMPLE_ENGINE, type ScriptedState } from "../server/scripted-state";

const APPS = ["Gmail", "Notion", "Slack", "GitHub", "Linear", "Figma", "Stripe", "HubSpot"];

const account = (id: string, alias: string): ConnectorAccount => ({ id, alias, status: "ACTIVE" });

/** One service in each connection state. */
const services: Record<string, ConnectorState> = {
  gmail: { connected: true, accounts: [account("5f0c", "work"), account("81ab", "private")] },
  notion: { connected: true, accounts: [account("0d2e", "A label that is much longer than its place")] },
  slack: { connected: false, pending: true, status: "INITIATED" },
  github: { connected: false, status: "EXPIRED" },
};
let finishes: () => void = () => undefined;

/**
 * Sets up a catalogue of 40 services, or of as many as the URL parameter `apps` says, and a bot that may not use apps.
 */
export function setUpServer(state: ScriptedState): void {
  state.instances = [{ ...SAMPLE_ENGINE, capabilities: { composioMcp: true } }];
  state.bots = state.bots.map((bot, index) => ({
    ...bot,
    modelSelection: { ...bot.modelSelection, instanceId: SAMPLE_ENGINE.instanceId },
    composio: index !== 1,
  }));
  const count = Number(new URLSearchParams(location.search).get("apps") ?? 40);
  registerGet("/api/connectors/catalog", () =>
    jsonResponse({
      cards: Array.from({ length: count }, (_, index) => cardAt(index)),
      configured: true,
      mode: "managed",
    }),
  );
  registerGet("/api/connectors/connected", () => jsonResponse({ services, credentialStore: "ok" }));
  registerGet("/api/connectors", () => jsonResponse({ services }));
  registerPost("/api/connectors/:slug/authorize", async ({ params: { slug }, body }) => {
    const { alias } = await body();
    const before = services[slug];
    services[slug] = { ...before, connected: before?.connected ?? false, pending: true };
    finishes = () => {
      const accounts = [...(before?.accounts ?? []), account(crypto.randomUUID(), String(alias))];
      services[slug] = { connected: true, pending: false, accounts };
    };
    return jsonResponse({ url: `${location.origin}/gallery?connect=${slug}` });
  });
  registerDelete("/api/connectors/:slug/accounts/:id", ({ params: { slug, id } }) => {
    const accounts = services[slug]?.accounts?.filter((other) => other.id !== id) ?? [];
    services[slug] = { connected: accounts.length > 0, accounts };
    return jsonResponse({ ok: true });
  });

  let installation: object | null = null;
  registerGet("/api/quarnel", () => jsonResponse({ available: true, installation }));
  registerPost("/api/quarnel/connect", async ({ body }) => {
    const { apiKey } = await body();
    if (!String(apiKey).startsWith("qn_live_")) throw new HttpError("Quarnel refused this key.");
    const makerCaps = [{ label: "Images", remainingToday: 12, dailyLimit: 20 }];
    installation = { account: { email: "mara@example.com", plan: "Studio", credits: 12500, makerCaps } };
    return jsonResponse({ installation });
  });
  registerDelete("/api/quarnel", () => {
    installation = null;
    return jsonResponse({ ok: true });
  });
}

export function ServerControls() {
  return <Button onClick={() => finishes()}>Finish connecting</Button>;
}

export function Screen() {
  const dispatch = useDispatch();
  useEffect(() => dispatch({ type: "togglePlugins", open: true }), [dispatch]);
  const bot = useAppStore(({ bots }) => bots[0]);
  return (
    <main className="m-auto w-full max-w-115 space-y-6 p-6">
      <Button onClick={() => dispatch({ type: "togglePlugins", open: true })}>Open connected apps</Button>
      <Suspense>{bot && <ImageServiceCard botId={bot.id} botName={bot.name} compact />}</Suspense>
      <ConnectorsPanelHost />
    </main>
  );
}

function cardAt(index: number): ConnectorCatalogCard {
  const label = APPS[index] ?? `Sample app ${index + 1}`;
  const slug = label.toLowerCase().replaceAll(" ", "-");
  return { slug, label, blurb: "Does what its name says", logo: null, noAuth: index === 5, domain: null };
}
