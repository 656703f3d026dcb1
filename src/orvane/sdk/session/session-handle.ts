import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { SessionNotReadyError } from "../errors";
import { type SubscribeOptions, subscribeRuntimeEvents } from "../events/subscribe";
import { sessionCosts } from "../platform/session-costs";
import { previewAddress, proxyLocalUrl, proxyTargetFor } from "../previews";
import type { EventStreamOptions } from "../rest/event-stream-post";
import { QUIET, type RestOptions, sdkRest } from "../rest/rest";
import { backgroundShells } from "../runtime/background-shells";
import { sandboxFiles } from "../runtime/files";
import { getClientForUrl, type RuntimeClient } from "../runtime/runtime-client";
import { readRuntimeHealth } from "../runtime/runtime-health";
import { evictSessionRuntime, findSessionRuntime, type SessionRuntime } from "../runtime/session-runtimes";
import {
  createSandboxTerminal,
  type NewTerminal,
  removeSandboxTerminal,
  sandboxSocketUrl,
  type TerminalChange,
  updateSandboxTerminal,
} from "../runtime/terminals";
import { fetchSessionAttachment } from "./attachments";
import { ensureSessionReady } from "./readiness";
import { type ReloadEvent, reloadProjectSessionConfigStream } from "./reload-stream";
import { startSession } from "./start-session";

export interface ModelRef {
  readonly providerID: string;
  readonly modelID: string;
}

export interface SendOptions {
  readonly model?: ModelRef | undefined;
  readonly agent?: string | undefined;
}

/**
 * A handle for one session: its platform record, its agent runtime and its sandbox. Members that need the runtime start
 * the session first, except `runtime`, `previewUrl` and `proxyUrl`, which throw until `ensureReady` has resolved once.
 * Handles are cheap and share a cache of runtimes.
 */
export function sessionFacade(project: string, session: string) {
  const path = `/projects/${project}/sessions/${session}`;
  const encodedPath = `/projects/${project}/sessions/${encodeURIComponent(session)}`;
  let resolved: SessionRuntime | undefined;
  let chosenModel: ModelRef | undefined;
  let chosenAgent: string | undefined;
  let defaults: Promise<SendOptions> | undefined;

  const knownRuntime = () => {
    resolved ??= findSessionRuntime(project, session);
    return resolved;
  };
  const ensureReady = async ({ readyTimeoutMs }: { readonly readyTimeoutMs?: number } = {}) => {
    resolved = knownRuntime() ?? (await ensureSessionReady(project, session, readyTimeoutMs));
    return resolved;
  };
  const runtimeUrl = async () => (await ensureReady()).runtimeUrl;
  const requireRuntime = (member: "runtime" | "previewUrl" | "proxyUrl") => {
    const runtime = knownRuntime();
    if (!runtime) throw new SessionNotReadyError(member);
    return runtime;
  };
  /**
   * Runs an operation that may change the runtime's URL. Drops the cached runtime first, so that it is resolved again.
   */
  const withFreshRuntime = <Result>(work: () => Promise<Result>) => {
    resolved = undefined;
    evictSessionRuntime(project, session);
    return work();
  };
  const withClient = async <Result>(call: (client: RuntimeClient, sessionID: string) => Promise<Result>) => {
    const { runtimeUrl, opencodeSessionId } = await ensureReady();
    return call(getClientForUrl(runtimeUrl), opencodeSessionId);
  };
  const readDefaults = () => {
    const reading = sdkRest.get(path, QUIET).then(defaultsOf);
    reading.catch(() => {
      if (defaults === reading) defaults = undefined;
    });
    return reading;
  };

  return {
    get: (options?: RestOptions) => sdkRest.get(path, options),
    cost: () => sessionCosts.get(session, { projectId: project }),
    update: (changes: object) => sdkRest.patch(path, changes),
    delete: () => withFreshRuntime(() => sdkRest.delete(path)),
    start: (waitMs?: number) => startSession(project, session, waitMs),
    restart: () => withFreshRuntime(() => sdkRest.post(`${path}/restart`, {})),
    stop: () => withFreshRuntime(() => sdkRest.post(`${path}/stop`, {})),
    configState: () => sdkRest.get(`${encodedPath}/config`, QUIET),
    reloadConfig: (body: object = {}) => withFreshRuntime(() => sdkRest.post(`${encodedPath}/reload`, body, QUIET)),
    reloadConfigStream: (body: object, onEvent: (event: ReloadEvent) => void, options?: EventStreamOptions) =>
      withFreshRuntime(() => reloadProjectSessionConfigStream(project, session, body, onEvent, options)),
    setSharing: (sharing: object) => sdkRest.put(`${path}/sharing`, sharing),
    previews: () => sdkRest.get(`${path}/previews`),
    commit: (commit: object = {}) => sdkRest.post(`${path}/commit-push`, commit),
    publicShares: {
      list: () => sdkRest.get(`${path}/public-shares`, QUIET),
      create: (share: object) => sdkRest.post(`${path}/public-shares`, share),
      revoke: (share: string) => sdkRest.delete(`${path}/public-shares/${share}`),
    },
    audit: (limit?: number, { cursor, includeEvents, showErrors }: AuditOptions = {}) =>
      sdkRest.get(`${path}/audit`, {
        showErrors,
        query: { limit: limit || undefined, cursor, include_events: includeEvents },
      }),
    transcript: (query?: { readonly limit?: number; readonly chars?: number }) =>
      sdkRest.get(`${path}/transcript`, { query }),
    transcriptSync: ({ limit, history, before, signal }: SyncTranscriptOptions = {}) =>
      sdkRest.get(`${path}/transcript`, {
        ...QUIET,
        signal,
        query: { shape: "sync", limit, history: history || undefined, before },
      }),
    voiceTranscript: ({ cursor, limit, showErrors }: VoiceTranscriptOptions = {}) =>
      sdkRest.get(`${path}/voice-transcript`, { showErrors, query: { cursor, limit } }),
    attachments: {
      read: (attachment: string, signal?: AbortSignal) =>
        fetchSessionAttachment(`zendrel-attachment://${project}/${session}/${attachment}`, signal),
    },
    scope: () => sdkRest.get(`${encodedPath}/scope`),
    rescope: (scope: object) => sdkRest.put(`${encodedPath}/scope`, scope),
    async changeModel(model: string): Promise<unknown> {
      const response = await sdkRest.put(`${encodedPath}/model`, { opencode_model: model });
      defaults = undefined;
      return response;
    },

    ensureReady,

    /**
     * Sends a user message. The model and agent come from `options`, then `setModel` and `setAgent`, then the session.
     */
    async send(text: string, options: SendOptions = {}) {
      const { runtimeUrl, opencodeSessionId: sessionID } = await ensureReady();
      let model = options.model ?? chosenModel;
      let agent = options.agent ?? chosenAgent;
      if (!model || !agent) {
        defaults ??= readDefaults();
        const usual = await defaults;
        model ??= usual.model;
        agent ??= usual.agent;
      }
      const parts = [{ type: "text" as const, text }];
      return getClientForUrl(runtimeUrl).prompt({ sessionID, parts, ...(model && { model }), ...(agent && { agent }) });
    },
    abort: () => withClient((client, sessionID) => client.abort({ sessionID })),
    rewind: (messageID: string) => withClient((client, sessionID) => client.revert({ sessionID, messageID })),
    restoreRewind: () => withClient((client, sessionID) => client.unrevert({ sessionID })),
    stream: ({ onEvent, onDisconnect, onGapRehydrate, onParked, signal }: Omit<SubscribeOptions, "client">) =>
      withClient(async (client) =>
        subscribeRuntimeEvents({ client, onEvent, onDisconnect, onGapRehydrate, onParked, signal }),
      ),

    files: sandboxFiles(
      runtimeUrl,
      () => void startSession(project, session).catch(ignored("the file request reports its own failure")),
    ),
    /** Like `files`, but a request that fails because the sandbox is asleep does not start it. */
    filesWithoutWaking: sandboxFiles(runtimeUrl, () => {}),
    shells: backgroundShells(() => ensureReady()),
    terminals: {
      create: async (options?: NewTerminal) => createSandboxTerminal(await runtimeUrl(), options),
      update: async (id: string, change: TerminalChange) => updateSandboxTerminal(await runtimeUrl(), id, change),
      remove: async (id: string) => removeSandboxTerminal(await runtimeUrl(), id),
      socketUrl: async (id: string) => sandboxSocketUrl(id, await runtimeUrl()),
    },

    get runtime(): RuntimeClient {
      return getClientForUrl(requireRuntime("runtime").runtimeUrl);
    },
    /** The URL at which the user's browser can reach a port of the session's sandbox. */
    previewUrl: (port: number, path = "/") =>
      previewAddress(port, path, proxyTargetFor(requireRuntime("previewUrl").sandboxId)),
    /** Rewrites a bot's loopback URL to one that the user's browser can open. */
    proxyUrl: (url: string) => proxyLocalUrl(url, proxyTargetFor(requireRuntime("proxyUrl").sandboxId)),
    health: (request?: RequestInit) => readRuntimeHealth(knownRuntime()?.runtimeUrl, request),

    setModel(model: ModelRef | undefined): void {
      chosenModel = model;
    },
    setAgent(agent: string | undefined): void {
      chosenAgent = agent;
    },
  };
}

export type SessionHandle = ReturnType<typeof sessionFacade>;

interface AuditOptions {
  readonly cursor?: string;
  readonly includeEvents?: boolean;
  readonly showErrors?: boolean;
}

interface SyncTranscriptOptions {
  readonly limit?: number;
  readonly history?: boolean;
  readonly before?: string;
  readonly signal?: AbortSignal;
}

interface VoiceTranscriptOptions {
  readonly cursor?: string;
  readonly limit?: number;
  readonly showErrors?: boolean;
}

const defaultsSchema = z.object({
  agent_name: z.string().catch(""),
  metadata: z.object({ opencode_model: z.string().catch("") }).catch({ opencode_model: "" }),
});

function defaultsOf(record: unknown): SendOptions {
  const { agent_name, metadata } = defaultsSchema.parse(record);
  const [, providerID, modelID] = /^([^/]+)\/(.+)$/.exec(metadata.opencode_model.trim()) ?? [];
  return { model: providerID && modelID ? { providerID, modelID } : undefined, agent: agent_name.trim() || undefined };
}
