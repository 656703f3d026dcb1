import { PassThrough } from "node:stream";
import { expect, test, vi } from "vitest";
import type { BridgePlan } from "../host/bridge-plan";
import { DevTools } from "../host/devtools";
import { EmbeddedPage } from "../host/embedded/embedded-page";
import { PageMessages } from "../host/page-messages";
import { bridgeMembers } from "./members";

const ORIGIN = "http://app.localhost";
const plan = bridgeMembers(ORIGIN, { hasCode: true, localOrigin: ORIGIN, isCompanyDesktop: true });
const CHANNELS = [...new Set(channelsOf(plan))];

/** Records the name of each sender that reaches a handler, with the channel. */
type Receive = (channel: string, sender: unknown) => void;

test.each([
  {
    page: "the app's page",
    binding: "orvaneTell",
    world: { name: "orvane", isDefault: false },
    async connect(devtools: DevTools, receive: Receive) {
      const messages = new PageMessages(devtools, "window");
      for (const channel of CHANNELS) messages.handle(channel, (sender) => receive(channel, sender));
      await messages.install({ frameId: "top", origin: ORIGIN, bridge: "vyr", plan }, () => {});
    },
  },
  {
    page: "a page of the code application",
    binding: "orvaneEmbedded",
    world: { name: "", isDefault: true },
    async connect(devtools: DevTools, receive: Receive) {
      const onInvoke = (_: unknown, channel: string, [sender]: readonly unknown[]) => receive(channel, sender);
      await new EmbeddedPage(devtools, ORIGIN, "/", { bridgeScript: "", startArguments: [], onInvoke }).attach(
        "window",
        "top",
      );
    },
  },
])("the channels of $page accept no other sender", async ({ binding, world, connect }) => {
  const { devtools, emit } = scriptedBrowser();
  const received: string[] = [];
  await connect(devtools, (channel, sender) => received.push(`${sender}: ${channel}`));
  const openFrame = (
    id: number,
    where: { session?: string; frameId?: string; origin?: string; world?: typeof world },
  ) => {
    const { session = "window", frameId = "top", origin = ORIGIN, world: { name, isDefault } = world } = where;
    emit("Runtime.executionContextCreated", session, {
      context: { id, name, origin, auxData: { frameId, isDefault } },
    });
  };
  const callAll = (sender: string, executionContextId: number, session = "window", name = binding) => {
    for (const channel of CHANNELS) {
      const payload = JSON.stringify({ kind: "invoke", id: 1, channel, parameters: [sender] });
      emit("Runtime.bindingCalled", session, { name, payload, executionContextId });
    }
  };

  callAll("a page before it has loaded", 1);
  openFrame(1, {});
  openFrame(2, { world: { name: "extension", isDefault: false } });
  openFrame(3, { frameId: "frame" });
  openFrame(1, { session: "other window" });
  callAll("another script world", 2);
  callAll("a frame in the page", 3);
  callAll("another window", 1, "other window");
  callAll("another binding", 1, "window", "other");
  callAll("the page", 1);
  openFrame(4, { origin: "http://elsewhere.localhost" });
  callAll("the unloaded page", 1);
  callAll("a page of another origin", 4);
  openFrame(5, {});
  callAll("the next page", 5);

  const accepted = ["the page", "the next page"].flatMap((sender) =>
    CHANNELS.map((channel) => `${sender}: ${channel}`),
  );
  await vi.waitFor(() => expect(received.at(-1)).toBe(accepted.at(-1)));
  expect(received).toEqual(accepted);
});

/** A fake DevTools connection that accepts every command and emits the events that the test asks for. */
function scriptedBrowser() {
  const [commands, events] = [new PassThrough(), new PassThrough()];
  commands.on("data", (text) => {
    for (const command of String(text).split("\0").filter(Boolean)) {
      events.write(`${JSON.stringify({ id: JSON.parse(command).id, result: { result: {} } })}\0`);
    }
  });
  const emit = (method: string, sessionId: string, params: object) =>
    void events.write(`${JSON.stringify({ method, sessionId, params })}\0`);
  return { devtools: new DevTools(commands, events), emit };
}

function channelsOf(members: BridgePlan): string[] {
  return Object.values(members).flatMap((member) => {
    if (typeof member.kind !== "string") return channelsOf(member as BridgePlan);
    const { channel, pendingChannel, replyChannel } = member as Partial<Record<string, string>>;
    return [channel, pendingChannel, replyChannel].filter((name) => name !== undefined);
  });
}
