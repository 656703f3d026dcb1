// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ConnectedServices, ConnectorState } from "@/lib/connectors/connector-state";
import { cachedServices } from "../connected-services";
import { BotConnections, STATUS_POLL_INTERVAL_MS } from "./bot-connections";
import { connectorActionLabel } from "./connector-texts";

const PAGE = "https://notion.example/connect";
const WORK: ConnectorState = { connected: true, accounts: [{ id: "1", status: "ACTIVE", alias: "work" }] };
const PENDING: ConnectorState = { connected: false, pending: true, status: "INITIATED" };

type Answer = object | Promise<object>;

/** Answers by "METHOD /path", without the query. */
let api: Record<string, () => Answer>;
let requests: string[];
let opened: string[];
let stop = () => {};
let bots = 0;

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  opened = [];
  api = {
    "GET /api/connectors/connected": () => ({ services: {} }),
    "GET /api/connectors/catalog": () => ({ cards: [] }),
    "GET /api/connectors": () => ({ services: { notion: PENDING } }),
    "POST /api/connectors/notion/authorize": () => ({ url: PAGE }),
  };
  vi.stubGlobal("fetch", async (path: string, { method = "GET", body }: RequestInit = {}) => {
    const route = `${method} ${path.split("?")[0]}`;
    requests.push(body ? `${route} ${body}` : `${method} ${path}`);
    try {
      return Response.json(await api[route]?.());
    } catch (error) {
      return Response.json({ error: (error as Error).message }, { status: 500 });
    }
  });
  vi.stubGlobal("open", () => ({ location: { replace: (address: string) => opened.push(address) } }));
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Every test uses its own bot, because a bot's cached services outlive its panel. */
async function openPanel(services: ConnectedServices = {}) {
  api["GET /api/connectors/connected"] = () => ({ services });
  bots += 1;
  const connections = new BotConnections(`bot-${bots}`);
  stop = connections.start();
  await vi.advanceTimersByTimeAsync(0);
  requests = [];
  return connections;
}

function connectAs(connections: BotConnections, label: string): Promise<void> {
  connections.toggleLabelForm("notion");
  connections.setLabel(label);
  return connections.authorizeConnector();
}

const stateOf = (connections: BotConnections) => connections.state.get().services.notion;
const waitForPoll = () => vi.advanceTimersByTimeAsync(STATUS_POLL_INTERVAL_MS);

test("a second account shows within one poll after it was connected, which ends the polling", async () => {
  const connections = await openPanel({ notion: WORK });
  await connectAs(connections, " ");
  expect(connections.state.get().error).toContain("Enter a label");
  expect(requests).toEqual([]);
  connections.setLabel(" private ");
  await connections.authorizeConnector();
  expect(requests).toEqual([`POST /api/connectors/notion/authorize {"alias":"private","botId":"bot-${bots}"}`]);
  expect(opened).toEqual([PAGE]);
  expect(stateOf(connections)).toEqual({ ...WORK, pending: true, status: "INITIATED" });
  expect(cachedServices(`bot-${bots}`)?.services.notion?.pending).toBe(true);

  api["GET /api/connectors"] = () => ({ services: { notion: { ...WORK, pending: true } } });
  await waitForPoll();
  await connections.continueConnecting("notion");
  expect(opened).toHaveLength(2);
  const both = { ...WORK, accounts: [...(WORK.accounts ?? []), { id: "2", status: "ACTIVE", alias: "private" }] };
  api["GET /api/connectors"] = () => ({ services: { notion: { ...both, pending: false } } });
  await waitForPoll();
  expect(stateOf(connections)?.accounts).toHaveLength(2);
  expect(connections.state.get().continueAddresses).toEqual({});
  requests = [];
  await waitForPoll();
  expect(requests).toEqual([]);
});

test("a connection that is not finished when the panel closes can be continued, and shows when it is", async () => {
  await connectAs(await openPanel(), "work");
  const reopenPanel = async () => {
    stop();
    const connections = new BotConnections(`bot-${bots}`);
    stop = connections.start();
    await vi.advanceTimersByTimeAsync(0);
    return connections;
  };
  api["GET /api/connectors"] = () => ({ services: { notion: WORK } });
  const early = await reopenPanel();
  expect(stateOf(early)).toEqual(PENDING);
  await early.continueConnecting("notion");
  expect(opened).toEqual([PAGE, PAGE]);
  await waitForPoll();
  expect(stateOf(early)).toEqual(WORK);

  await connectAs(early, "private");
  api["GET /api/connectors/connected"] = () => ({ services: { notion: WORK } });
  expect(stateOf(await reopenPanel())).toEqual(WORK);
});

test.each([
  { answer: PENDING, checks: 24 },
  { answer: { connected: false, status: "EXPIRED" }, checks: 1 },
])("a connection that ends as $answer.status is checked $checks times", async ({ answer, checks }) => {
  const connections = await openPanel();
  await connectAs(connections, "work");
  api["GET /api/connectors"] = () => ({ services: { notion: answer } });
  requests = [];
  for (let count = 0; count < 30; count++) await waitForPoll();
  expect(requests).toHaveLength(checks);
});

test("a connection that took longer than it is polled for shows once the user is back", async () => {
  const connections = await openPanel();
  await connectAs(connections, "work");
  api["GET /api/connectors"] = () => ({ services: { notion: PENDING } });
  for (let count = 0; count < 30; count++) await waitForPoll();
  api["GET /api/connectors"] = () => ({ services: { notion: WORK } });
  window.dispatchEvent(new Event("focus"));
  await waitForPoll();
  expect(stateOf(connections)).toEqual(WORK);
});

test("answers that arrive late or in reverse order do not undo newer ones", async () => {
  const connections = await openPanel({ slack: WORK });
  const answers: ((services: ConnectedServices) => void)[] = [];
  const pendingResponse = () => new Promise<object>((resolve) => answers.push((services) => resolve({ services })));
  api["GET /api/connectors/connected"] = pendingResponse;
  const refreshed = connections.refreshConnected(true);
  await connectAs(connections, "work");
  answers[0]?.({ notion: { connected: false } });
  await refreshed;
  expect(stateOf(connections)).toMatchObject({ pending: true }); // the list is older than the connection
  expect(connections.state.get().services.slack).toMatchObject({ connected: false }); // missing from the list

  api["GET /api/connectors"] = pendingResponse;
  await waitForPoll();
  await waitForPoll();
  answers[2]?.({ notion: WORK });
  await vi.advanceTimersByTimeAsync(0);
  answers[1]?.({ notion: PENDING });
  await vi.advanceTimersByTimeAsync(0);
  expect(stateOf(connections)).toEqual(WORK);
});

test("a connection that starts while the panel moves to another bot opens no page", async () => {
  const connections = await openPanel();
  let answer = (_: object) => {};
  api["POST /api/connectors/notion/authorize"] = () => new Promise((resolve) => (answer = resolve));
  const connected = connectAs(connections, "work");
  await vi.advanceTimersByTimeAsync(0);
  expect(connections.state.get().busySlug).toBe("notion");
  stop();
  answer({ url: PAGE });
  await connected;
  await waitForPoll();
  expect(opened).toEqual([]);
  expect(stateOf(connections)).toBeUndefined();
  expect(requests).toHaveLength(1);
});

test("a blocked window leaves a connection to continue with, and an unsafe address is never opened", async () => {
  const connections = await openPanel();
  vi.stubGlobal("open", () => null);
  await connectAs(connections, "work");
  expect(connections.state.get()).toMatchObject({
    error: "Your browser blocked the connection page. Click Continue to open it.",
    continueAddresses: { notion: PAGE },
    busySlug: undefined,
  });
  const window = vi.fn();
  vi.stubGlobal("open", window);
  api["POST /api/connectors/slack/authorize"] = () => ({ url: "javascript:alert(1)" });
  connections.toggleLabelForm("slack");
  connections.setLabel("work");
  await connections.authorizeConnector();
  expect(window).not.toHaveBeenCalled();
});

test("a refusal is shown: for a missing label with an empty form, for a disconnection with the account kept", async () => {
  const connections = await openPanel({ notion: WORK });
  const refusal = (reason: string) => () => Promise.reject(new Error(reason));
  api["GET /api/connectors"] = () => ({ services: { notion: WORK } });
  api["POST /api/connectors/notion/authorize"] = refusal(
    "Give an ACCOUNT ALIAS: the existing connection is not replaced",
  );
  await connectAs(connections, "work");
  expect(connections.state.get()).toMatchObject({
    error: "This app already has an account. Add a label such as work or personal to connect another.",
    labelForm: { slug: "notion", label: "" },
  });
  api["DELETE /api/connectors/notion/accounts/1"] = refusal("Not allowed");
  await connections.disconnectAccount("notion", "1");
  expect(connections.state.get()).toMatchObject({ error: "Not allowed", services: { notion: WORK } });

  // Only the response was lost.
  api["GET /api/connectors"] = () => ({ services: { notion: { connected: false, accounts: [] } } });
  await connections.disconnectAccount("notion", "1");
  expect(connections.state.get().services).toMatchObject({ notion: { connected: false } });
});

test("a disconnected account is gone although the check that follows fails", async () => {
  const connections = await openPanel({ notion: WORK });
  api["DELETE /api/connectors/notion/accounts/1"] = () => ({});
  api["GET /api/connectors"] = () => Promise.reject(new Error("The service is away"));
  await connections.disconnectAccount("notion", "1");
  expect(connections.state.get().services).toMatchObject({ notion: { connected: false, accounts: [] } });
});

test("the first check that fails offers a retry, and a later one keeps what was known", async () => {
  const connections = await openPanel();
  expect(connections.state.get()).toMatchObject({ check: "ready", isStale: false });
  api["GET /api/connectors/connected"] = () => ({ credentialStore: "unavailable" });
  await connections.refreshConnected(true);
  expect(connections.state.get()).toMatchObject({ check: "ready", isStale: true });
  const other = new BotConnections("unknown");
  stop = other.start();
  await vi.advanceTimersByTimeAsync(0);
  expect(other.state.get().check).toBe("error");
});

test.each([
  ["loading", ["included"], "Included"],
  ["loading", ["pending"], "Checking…"],
  ["error", ["hasAccounts"], "Unavailable"],
  ["ready", ["canContinue", "pending"], "Continue"],
  ["ready", ["pending", "hasAccounts"], "Check status"],
  ["ready", ["hasAccounts", "failed"], "Add account"],
  ["ready", ["failed"], "Retry"],
  ["ready", [], "Connect"],
  ["ready", ["busy", "included"], undefined],
] as const)("while %s, the button of a service that is %j reads %s", (check, set, text) => {
  const names = ["busy", "included", "canContinue", "pending", "hasAccounts", "failed"] as const;
  const isSet = (name: string) => (set as readonly string[]).includes(name);
  const [busy, included, canContinue, pending, hasAccounts, failed] = names.map(isSet) as boolean[];
  const flags = { busy, included, canContinue, pending, hasAccounts, failed } as Parameters<
    typeof connectorActionLabel
  >[1];
  expect(connectorActionLabel(check, flags)).toBe(text);
});

test("a catalogue that cannot be loaded says why, and loads when the user tries again", async () => {
  api["GET /api/connectors/catalog"] = () => Promise.reject(new Error("The service is away"));
  const connections = await openPanel();
  expect(connections.state.get()).toMatchObject({ catalog: undefined, catalogError: "The service is away", error: "" });
  api["GET /api/connectors/catalog"] = () => ({ cards: [] });
  await connections.refreshConnected(true);
  expect(connections.state.get()).toMatchObject({ catalog: { cards: [] }, catalogError: "" });
});

test("a search adds the apps that a partial catalogue lacks, unless a newer search has replaced it", async () => {
  const notion = { slug: "notion", label: "Notion" };
  api["GET /api/connectors/catalog"] = () => ({ cards: [notion], isPartial: true });
  const connections = await openPanel();
  api["GET /api/connectors/catalog"] = () => ({ cards: [notion, { slug: "zoom", label: "Zoom" }] });
  await connections.findApps("zo", AbortSignal.abort());
  expect(connections.state.get()).toMatchObject({ catalog: { cards: [notion] }, finishedSearch: "" });
  await connections.findApps("zoom", new AbortController().signal);
  const { catalog, finishedSearch } = connections.state.get();
  expect([catalog?.cards.map(({ slug }) => slug), finishedSearch]).toEqual([["notion", "zoom"], "zoom"]);
});
