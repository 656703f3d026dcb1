import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import type { EngineInstance, EngineSnapshot } from "@/lib/records/engine-instance";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPatch, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";
import { SAMPLE_ENGINES } from "./sample-engines";

/** How the server handles new sign-ins. The toolbar changes these settings. */
interface SignInScript {
  expiresAfterMs: number;
  /** Whether to return links that only resemble the real sign-in pages. */
  forgesLinks: boolean;
}

export interface EngineServer {
  readonly signIns: SignInScript;
  /** Completes all open sign-ins, as if the user had finished them on the vendor's page. */
  completeSignIns(): void;
  /**
   * Simulates the user running the displayed commands in a terminal: first those that install an engine, then those
   * that sign in.
   */
  runTerminalCommands(): void;
}

interface OpenSignIn {
  readonly instanceId: string;
  readonly flow: EngineAuthFlow;
}

const ACCOUNT = { email: "mara@example.com" };

/**
 * Simulates a server that manages engines. It starts with `SAMPLE_ENGINES`, keeps its state until the page closes, and
 * does not install or run anything. It rejects sign-in codes and redirect URLs that contain "wrong".
 */
export function createEngineServer(state: ScriptedState): EngineServer {
  const signIns: SignInScript = { expiresAfterMs: 10 * 60_000, forgesLinks: false };
  const flows = new Map<string, OpenSignIn>();
  let made = 0;
  state.instances = SAMPLE_ENGINES;

  function requireEngine(id: string): EngineInstance {
    const engine = state.instances.find(({ instanceId }) => instanceId === id);
    if (!engine) throw new HttpError("No such engine", 404);
    return engine;
  }
  function changeEngine(id: string, fields: Partial<EngineInstance>): void {
    const changed = { ...requireEngine(id), ...fields };
    state.instances = state.instances.map((engine) => (engine.instanceId === id ? changed : engine));
  }
  function changeSnapshot(id: string, fields: Partial<EngineSnapshot>): void {
    changeEngine(id, { snapshot: { ...requireEngine(id).snapshot, ...fields } });
  }
  const signIn = (id: string) => changeSnapshot(id, { authenticated: true, account: ACCOUNT });

  /** Returns a sign-in. Marks it as expired if its time is over. */
  function flowOf(flowId: unknown): OpenSignIn {
    const open = flows.get(String(flowId));
    if (!open) throw new HttpError("This sign-in is over", 410);
    const { phase, expiresAt } = open.flow;
    if (phase !== "waiting" || Date.parse(expiresAt ?? "") > Date.now()) return open;
    return endSignIn(open, { phase: "expired" });
  }
  function endSignIn(open: OpenSignIn, change: Pick<EngineAuthFlow, "phase" | "message">): OpenSignIn {
    const settled = { ...open, flow: { ...open.flow, ...change } };
    flows.set(open.flow.flowId ?? "", settled);
    if (change.phase === "succeeded") signIn(open.instanceId);
    return settled;
  }
  function startFlow(engine: EngineInstance): EngineAuthFlow {
    if (engine.snapshot.authenticated)
      return { phase: "succeeded", flowId: null, authorizationUrl: null, expiresAt: null };
    made += 1;
    const flow: EngineAuthFlow = {
      phase: "waiting",
      flowId: `flow-${made}`,
      authorizationUrl: signInUrl(engine, signIns.forgesLinks),
      ...(engine.authentication?.method === "device-code" && { userCode: `WXYZ-${1000 + made}` }),
      expiresAt: new Date(Date.now() + signIns.expiresAfterMs).toISOString(),
    };
    flows.set(`flow-${made}`, { instanceId: engine.instanceId, flow });
    return flow;
  }

  registerPost("/api/instances/:id/auth/start", ({ params }) =>
    jsonResponse({ auth: startFlow(requireEngine(params.id)) }),
  );
  registerGet("/api/instances/:id/auth/status", ({ url }) =>
    jsonResponse({ auth: flowOf(url.searchParams.get("flowId")).flow }),
  );
  registerPost("/api/instances/:id/auth/cancel", async ({ body }) => {
    endSignIn(flowOf((await body()).flowId), { phase: "cancelled" });
    return jsonResponse({ ok: true });
  });
  registerPost("/api/instances/:id/auth/complete", async ({ body }) => {
    const { flowId, code, callbackUrl } = await body();
    const open = flowOf(flowId);
    const isRejected = String(code ?? callbackUrl).includes("wrong");
    if (open.flow.phase === "waiting")
      endSignIn(open, isRejected ? { phase: "failed", message: "The code was not accepted." } : { phase: "succeeded" });
    return jsonResponse({ ok: true });
  });
  registerPost("/api/instances/:id/auth/sign-out", ({ params }) => {
    changeSnapshot(params.id, { authenticated: false, account: undefined });
    return jsonResponse({ instances: state.instances });
  });

  registerPost("/api/instances/:id/install", ({ params }) => {
    install(params.id);
    return jsonResponse({ ok: true });
  });
  function install(id: string): void {
    const { authentication, install, snapshot } = requireEngine(id);
    const needsAccount = authentication || install?.managed || install?.signInCommand;
    changeSnapshot(id, {
      state: "available",
      reason: undefined,
      update: undefined,
      version: snapshot.update ? "2.2.0" : "1.0.0",
      authenticated: snapshot.authenticated ?? (needsAccount ? false : undefined),
    });
  }
  registerPost("/api/instances/:id/refresh-models", ({ params }) => {
    requireEngine(params.id);
    return jsonResponse({ instances: state.instances });
  });
  registerPost("/api/instances/:id/claude-update", ({ params }) => {
    changeSnapshot(params.id, { version: "2.2.0 (Claude Code)", update: undefined });
    return jsonResponse({ version: "2.2.0" });
  });

  registerPost("/api/instances/claude-accounts", async ({ body }) => {
    made += 1;
    const { displayName, configDir = `/home/mara/.claude-${made}` } = (await body()) as Record<string, string>;
    const account: EngineInstance = {
      ...requireEngine("claude-work"),
      instanceId: `claude-${made}`,
      displayName: displayName ?? "",
      claudeAccount: { configDir, signInCommand: `./sample-sign-in claude --config ${configDir}` },
    };
    state.instances = [...state.instances, account];
    return jsonResponse({ ok: true }, 201);
  });
  registerPatch("/api/instances/:id", async ({ params, body }) => {
    const { displayName, configDir, cli } = (await body()) as Record<string, string | undefined>;
    const { claudeAccount } = requireEngine(params.id);
    if (displayName !== undefined)
      changeEngine(params.id, { displayName, claudeAccount: { ...claudeAccount, configDir } });
    if (cli !== undefined) changeEngine(params.id, { cli: cli || undefined });
    return jsonResponse({ ok: true });
  });
  registerDelete("/api/instances/:id", ({ params }) => {
    if (state.bots.some(({ modelSelection }) => modelSelection.instanceId === params.id))
      throw new HttpError("A bot uses this account", 409);
    state.instances = state.instances.filter(({ instanceId }) => instanceId !== params.id);
    return jsonResponse({ ok: true });
  });
  registerPatch("/api/instances/:id/icon", async ({ params, body }) => {
    const { icon } = (await body()) as { icon?: EngineInstance["icon"] | null };
    changeEngine(params.id, { icon: icon ?? undefined });
    return jsonResponse({ ok: true });
  });

  registerGet("/api/cli-candidates", ({ url }) => {
    const name = url.searchParams.get("name");
    return jsonResponse({ candidates: name ? [`/opt/${name}/bin/${name}`, `/usr/local/bin/${name}`] : [] });
  });
  registerPost("/api/cli-test", async ({ body }) => {
    const cli = String((await body()).cli);
    const isFound = /^\/(opt|usr)\//.test(cli);
    return jsonResponse(isFound ? { ok: true, version: "3.0.0" } : { ok: false, message: `${cli} was not found.` });
  });

  return {
    signIns,
    completeSignIns() {
      for (const flowId of flows.keys()) {
        const open = flowOf(flowId);
        if (open.flow.phase === "waiting") endSignIn(open, { phase: "succeeded" });
      }
    },
    runTerminalCommands() {
      for (const { instanceId, install: ways, claudeAccount, snapshot } of state.instances) {
        const signInCommand = ways?.signInCommand ?? claudeAccount?.signInCommand;
        if (snapshot.state !== "available") ways?.command && install(instanceId);
        else if (signInCommand && !snapshot.authenticated) signIn(instanceId);
      }
    },
  };
}

function signInUrl({ authentication }: EngineInstance, isForged: boolean): string {
  switch (authentication?.method) {
    case "device-code":
      return isForged ? "https://auth.openai.com.example/codex/device" : "https://auth.openai.com/codex/device";
    case "paste-code":
      return isForged ? "https://claude.ai@example.com/login" : "https://claude.ai/login?source=sample";
    default:
      return isForged ? "javascript:alert(1)" : "https://accounts.google.com/sample";
  }
}
