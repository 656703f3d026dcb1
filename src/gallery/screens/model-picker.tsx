import { EffortChips, ModelPicker } from "@/chat";
import { setSimpleMode, useSimpleMode } from "@/lib/layout/simple-mode";
import type { Bot } from "@/lib/records/bot";
import type { BotModels, EngineInstance, ModelOption } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { taskView } from "@/lib/threads/task-view";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import { SAMPLE_ENGINE, type ScriptedState } from "../server/scripted-state";

const BOT_MODELS: BotModels = {
  models: {
    default: "m1",
    options: [
      { id: "m1", label: "Sample model", provider: "Orvane", outputPerM: 3 },
      { id: "openai/gpt-5.5", label: "GPT-5.5 via Acme", provider: "Acme" },
      { id: "claude-subscription/sonnet", label: "Claude Sonnet (Subscription)", provider: "Anthropic" },
    ],
  },
  claude: { connected: true, ownSession: true, signedIn: false },
};

const CLAUDE_MODELS = [
  { id: "claude-sonnet-5", label: "Sonnet 5" },
  { id: "claude-haiku-4.5", label: "Haiku 4.5" },
];

const VARIANTS = ["default", "quick", "deep"].map((id) => ({ id, label: id }));

const LOCAL_MODELS = ["Tiny", "Small", "Medium", "Large", "Coder", "Vision"].map((label, index) => ({
  id: `local/${label.toLowerCase()}`,
  label,
  custom: true,
  loaded: index === 2,
}));

const ENGINES: readonly EngineInstance[] = [
  SAMPLE_ENGINE,
  engine("Work", "claudeAgent", CLAUDE_MODELS, {
    claudeAccount: { isDefault: true },
    capabilities: { effortLevels: ["low", "medium", "high", "xhigh"] },
    snapshot: { state: "available", authenticated: true, account: { email: "mara@example.com", organization: "Acme" } },
  }),
  engine("Personal", "claudeAgent", CLAUDE_MODELS, {
    claudeAccount: { signInShell: "powershell", signInCommand: "./sign-in-sample-engine" },
    authentication: { method: "paste-code" },
    snapshot: { state: "available", authenticated: false },
    install: { server: true },
  }),
  engine("Variants", "opencodeGo", [{ id: "kimi-k3", label: "Kimi K3", variants: VARIANTS }], {
    capabilities: { modelVariants: true },
    snapshot: {
      state: "available",
      version: "1.4.0",
      update: { title: "Update available", message: "Version 1.5.0 is out.", command: "./update-sample-engine" },
    },
  }),
  engine("Missing", "codex", [{ id: "gpt-5.5", label: "GPT-5.5" }], {
    snapshot: { state: "unavailable" },
    install: { server: true },
  }),
  engine("Workstation", "piAgent", LOCAL_MODELS, { access: "custom" }),
];

/** Sets up the engines. The first bot uses a Claude account and an approval level that other engines do not support. */
export function setUpServer(state: ScriptedState): void {
  state.instances = ENGINES;
  const modelSelection = { instanceId: "work", model: "claude-sonnet-5" };
  updateFirstBot(state, (bot) => ({ ...bot, modelSelection, approvalMode: "edits" }));

  registerGet("/api/bots/:id/models", () => jsonResponse(BOT_MODELS));
  registerPatch("/api/bots/:id/tasks/:threadId", async ({ body }) => {
    const change: { modelSelection?: ModelSelection; updateBotDefault?: boolean; resetApprovalToAsk?: boolean } =
      await body();
    const fields = {
      ...(change.modelSelection && { modelSelection: change.modelSelection }),
      ...(change.resetApprovalToAsk && { approvalMode: "ask" as const }),
    };
    const bot = updateFirstBot(state, (first) => ({
      ...first,
      ...(change.updateBotDefault && fields),
      tasks: first.tasks.map((task) => ({ ...task, ...fields })),
    }));
    return jsonResponse({ bot });
  });
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const isSimple = useSimpleMode();
  function toggleTurn() {
    updateFirstBot(state, (bot) => {
      const busy = !bot.busy;
      return { ...bot, busy, tasks: bot.tasks.map((task) => ({ ...task, busy })) };
    });
  }
  return (
    <>
      <Button onClick={toggleTurn}>Start or end a turn</Button>
      <Button aria-pressed={isSimple} onClick={() => setSimpleMode(!isSimple)}>
        Simple mode
      </Button>
    </>
  );
}

export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  if (!bot) return null;
  return (
    <main className="mx-auto grid w-full max-w-2xl content-start gap-6 overflow-y-auto p-6">
      <section aria-label="Thread" className="flex items-center justify-between border-b pb-3">
        <h1 className="font-semibold">In a thread's header</h1>
        <ModelPicker bot={taskView(bot)} threadId={bot.threadId} />
      </section>
      <section aria-label="Bot default" className="grid max-w-md gap-4">
        <ModelPicker bot={bot} contained label={<h2 className="font-semibold">In a bot's settings</h2>} />
        <EffortChips bot={bot} />
      </section>
    </main>
  );
}

function engine(
  displayName: string,
  driverKind: string,
  options: readonly ModelOption[],
  fields: Partial<EngineInstance>,
): EngineInstance {
  const models = { default: options[0]?.id ?? "", options };
  return { ...SAMPLE_ENGINE, instanceId: displayName.toLowerCase(), displayName, driverKind, models, ...fields };
}

function updateFirstBot(state: ScriptedState, update: (bot: Bot) => Bot): Bot | undefined {
  state.bots = state.bots.map((bot, index) => (index === 0 ? update(bot) : bot));
  const [bot] = state.bots;
  if (bot) emitFrame({ kind: "bot", bot });
  return bot;
}
