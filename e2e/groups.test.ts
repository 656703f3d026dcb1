import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Group } from "../src/lib/records/group";
import { type RunningApp, startApp } from "./app";
import { callApi } from "./conversation";

let app: RunningApp;
let page: Page;
const bots = new Map<string, Bot>();

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  page.on("console", (m) => /room|group/i.test(m.text()) && console.log(m.text()));
  await app.faults({ pace: 0 });
  for (const name of ["Juno", "Milo", "Ada"]) bots.set(name, (await callApi(page, "POST", "/api/bots", { name })).bot);
});
afterAll(() => app.stop());

async function api(method: string, path: string, body?: object): Promise<{ status: number; group: Group }> {
  return (await callApi(page, method, path, body)) as never;
}

const idOf = (name: string) => bots.get(name)?.id ?? "";

async function createGroup(
  names: string[],
  setup: object = { defaultResponder: { kind: "everyone" } },
): Promise<Group> {
  return (await api("POST", "/api/groups", { name: "Lab", memberIds: names.map(idOf), setup })).group;
}

async function transcript({ id }: Group): Promise<string[]> {
  const { group } = await api("GET", `/api/groups/${id}`);
  return (group.messages ?? []).flatMap((m) => (m.kind === "text" ? `${m.from?.name ?? "You"}: ${m.text}` : []));
}

const say = (group: Group, text: string) => api("POST", `/api/groups/${group.id}/messages`, { text });

test("relayed", async () => {
  const group = await createGroup(["Juno", "Milo", "Ada"]);
  await say(group, "say: hello");
  await expect
    .poll(() => transcript(group), { timeout: 30000, interval: 1000 })
    .toEqual(["You: say: hello", "Juno: hello", "Milo: hello", "Ada: hello"]);
  await say(group, "@Juno pass to Milo: say: pong");
  await expect.poll(() => transcript(group), { timeout: 30000, interval: 1000 }).toHaveLength(7);
  console.log(await transcript(group));
  await say(group, "@Ada what did I miss");
  await expect.poll(() => transcript(group), { timeout: 30000, interval: 1000 }).toHaveLength(9);
  console.log((await transcript(group)).at(-1));
}, 120000);

test("local", async () => {
  await app.faults({ pace: 0, refuse: { "/v1/me/room-runs": 503 } });
  const group = await createGroup(["Juno", "Milo", "Ada"]);
  await say(group, "say: hello");
  await expect
    .poll(() => transcript(group), { timeout: 60000, interval: 1000 })
    .toEqual(["You: say: hello", "Juno: hello", "Milo: hello", "Ada: hello"]);
  await say(group, "@Juno pass to Milo: say: pong");
  await expect.poll(() => transcript(group), { timeout: 30000, interval: 1000 }).toHaveLength(7);
  console.log(await transcript(group));
}, 120000);
