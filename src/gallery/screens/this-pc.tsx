import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { ThreadLocationLine } from "@/chat/header/thread-location-line";
import { Composer } from "@/composer";
import type { Bot } from "@/lib/records/bot";
import type { ComputerExecution, ExecutionTarget } from "@/lib/records/computer";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { ConnectThisPcDialogHost } from "@/this-pc";
import { Button } from "@/ui";
import { FakeThisPc } from "../fake-this-pc";
import type { ScriptedState } from "../server/scripted-state";

const thisPc = new FakeThisPc();

/** A thread's composer, and the line in the thread's header that shows where it works. */
export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  if (!bot) return null;
  const { threadId, tasks } = bot;
  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <header className="flex h-13.5 items-center gap-2.25 border-b px-4">
        <h1 className="font-semibold">{bot.name}</h1>
      </header>
      <ThreadLocationLine threadId={threadId} execution={tasks[0]?.execution} />
      <div className="flex-1" />
      <div className="mx-auto w-full max-w-176 p-4">
        <Composer bot={bot} />
      </div>
      <ConnectThisPcDialogHost />
    </main>
  );
}

export function setUpServer(state: ScriptedState): void {
  // The fake bridge only has the members that this screen uses.
  globalThis.vyr = { localComputer: thisPc as unknown as LocalComputerBridge };
  let approvals = { ask: false, projectRuleAsks: false };
  registerPost("/api/local-computer/connect", () =>
    jsonResponse({ state: thisPc.changeStatus({ paired: true, deviceId: "this-pc", connection: "connected" }) }),
  );
  registerPost("/api/local-computer/folder", () =>
    jsonResponse({ folder: { path: "/home/mara/projects/household", name: "household" } }),
  );
  registerGet("/api/computers/:id/online", () => jsonResponse({ online: false }));
  registerGet("/api/bots/:id/computer-approvals", () => jsonResponse(approvals));
  registerPost("/api/bots/:id/computer-approvals", async ({ body }) => {
    approvals = { ...approvals, ask: (await body()).ask === true };
    return jsonResponse(approvals);
  });
  registerPatch("/api/bots/:id/tasks/:threadId", async ({ params, body }) => {
    const { execution } = (await body()) as { readonly execution?: ExecutionTarget };
    const bot = state.bots.find(({ id }) => id === params.id);
    if (!bot) throw new HttpError("No such bot", 404);
    return jsonResponse({ bot: setExecution(state, bot, execution?.target === "computer" ? execution : undefined) });
  });
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const moveElsewhere = () => {
    const execution = { target: "computer", deviceId: "desk", deviceName: "Office desk", workingDirectory: "/srv/app" };
    if (state.bots[0]) setExecution(state, state.bots[0], execution as ComputerExecution);
  };
  return (
    <>
      <Button onClick={() => thisPc.changeStatus({ connection: "offline" })}>Go offline</Button>
      <Button onClick={() => thisPc.changeStatus({ stopping: true })}>Stop</Button>
      <Button onClick={() => thisPc.changeStatus({ stopping: false, halted: true, stopConfirmed: false })}>
        Fail to stop
      </Button>
      <Button
        onClick={() =>
          thisPc.changeStatus({ connection: "connected", stopping: false, halted: false, stopConfirmed: true })
        }
      >
        Resume
      </Button>
      <Button onClick={moveElsewhere}>Work elsewhere</Button>
    </>
  );
}

/** Stores where the bot's only thread works. */
function setExecution(state: ScriptedState, bot: Bot, execution: ComputerExecution | undefined): Bot {
  const changed = { ...bot, tasks: bot.tasks.map((task) => ({ ...task, execution })) };
  state.bots = state.bots.map((other) => (other.id === bot.id ? changed : other));
  emitFrame({ kind: "bot", bot: changed });
  return changed;
}
