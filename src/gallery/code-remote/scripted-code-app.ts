import { buildIdeCommand, type IdeCommand, ideCommandRequestSchema } from "@shared/code-remote/commands";
import { parseIdePairingLink } from "@shared/code-remote/pairing-link";
import type {
  IdeAgentSummary,
  IdeChatEntry,
  IdeCommandResult,
  IdeRemoteState,
  IdeRequest,
} from "@shared/code-remote/records";
import { IdeRemoteError } from "@shared/code-remote/remote-error";
import { timeOrderedId } from "@shared/code-remote/time-ordered-id";
import { reasonOf } from "@shared/errors/reason";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPost } from "@/orvane/backend/router/router";
import { relayFailureOf, sealedFileErrorReply } from "@/orvane/backend/runtime/code-relay/relay-errors";
import { SAMPLE_CHATS, SAMPLE_IMAGE, SAMPLE_NOTES, SAMPLE_PAGE, SAMPLE_PHOTO } from "./sample-chats";

interface Chat {
  summary: IdeAgentSummary;
  items: IdeChatEntry[];
  rev: number;
  readonly truncated?: boolean;
  /** Messages that are queued until the running turn has ended. */
  queue: string[];
}

interface Media {
  readonly mime: string;
  readonly name: string;
  /** The file's content in base64. */
  readonly data: string;
}

/** The reason why the phone cannot read the computer's state. "broken" means that its records are invalid. */
export type Trouble = "offline" | "new code" | "nothing yet" | "broken";

const TROUBLES: Readonly<Record<Trouble, Error>> = {
  offline: new HttpError("Not connected", 502),
  "new code": new IdeRemoteError("Sealed with another pairing", "wrong-key"),
  "nothing yet": new HttpError("not found", 500),
  broken: new IdeRemoteError("Sealed file holds another record", "malformed"),
};

const STEP_MS = 1500;
const TURN: readonly IdeChatEntry[] = [
  { k: "tool", name: "read", summary: "README.md", status: "done" },
  { k: "tool", name: "bash", summary: "npm test", status: "done" },
  { k: "assistant", text: "Done. All tests pass." },
];

/**
 * Simulates Orvane Code on a paired computer, and the relay in between. A message to an idle chat starts a turn of
 * three steps; a message to a running chat is queued.
 */
export class ScriptedCodeApp {
  trouble?: Trouble;
  /** The age of the computer's last status record. */
  silentMs = 0;
  focus?: IdeRemoteState["focus"];
  /** All received commands, oldest first. */
  readonly commands: IdeCommand[] = [];
  /** The kind of command that gets no result. */
  ignores?: IdeCommand["kind"];
  #pairedWith: string | undefined = "Orvane Code on Mara's laptop";
  readonly #chats: readonly Chat[];
  readonly #results = new Map<string, IdeCommandResult>();
  readonly #media = new Map<string, Media>([
    [SAMPLE_IMAGE, { mime: "image/png", name: "start-page.png", data: drawPicture(["#12415f", "#2c7c9c", "#f2f7fa"]) }],
    [SAMPLE_PHOTO, { mime: "image/png", name: "sketch.png", data: drawPicture(["#faf6ec", "#ded5bf", "#8d8266"]) }],
  ]);

  constructor() {
    this.#chats = SAMPLE_CHATS.map(({ summary, items, truncated }) => ({
      summary: { ...summary, file: `agents/${summary.id}.json` },
      items: [...items],
      rev: 1,
      truncated,
      queue: [],
    }));
  }

  registerRoutes(): void {
    const pairing = () =>
      this.#pairedWith === undefined
        ? { paired: false }
        : { paired: true, name: this.#pairedWith, pairedAt: new Date().toISOString(), sameAccount: true };
    registerGet("/api/ide/pairing", () => jsonResponse(pairing()));
    registerPost("/api/ide/pairing", async ({ body }) => {
      const { link } = await body();
      const parsed = parseIdePairingLink(String(link));
      if (!parsed) throw new HttpError("That is not an Orvane Code pairing code.");
      this.#pairedWith = parsed.name;
      this.trouble = undefined;
      return jsonResponse(pairing());
    });
    registerDelete("/api/ide/pairing", () => {
      this.#pairedWith = undefined;
      return jsonResponse(pairing());
    });
    registerGet("/api/ide/state", () => this.#respond(() => ({ state: this.#state() })));
    registerGet("/api/ide/agent", ({ url }) =>
      this.#respond(() => {
        const { summary: agent, items, rev, truncated, queue } = this.requireChat(url.searchParams.get("id"));
        const waiting = queue.flatMap((text): IdeChatEntry[] => [
          { k: "user", text },
          { k: "note", text: "Waits for the current turn to end" },
        ]);
        return { detail: { rev, agent, items: [...items, ...waiting], truncated }, heartbeatAgeMs: this.silentMs };
      }),
    );
    registerGet("/api/ide/media/:id", ({ params }) =>
      this.#respond(() => {
        const media = this.#media.get(params.id);
        if (!media) throw new HttpError("Unknown file");
        return media;
      }),
    );
    registerPost("/api/ide/upload", async ({ body }) => {
      this.#requireConnection();
      const { data, mime } = (await body()) as { data: string; mime: string };
      const upload = timeOrderedId();
      this.#media.set(upload, { data, mime, name: "photo.jpg" });
      return jsonResponse({ upload, chunks: 1, mime });
    });
    registerPost("/api/ide/command", async ({ body }) => {
      const request = ideCommandRequestSchema.safeParse(await body());
      if (!request.success) throw new HttpError("Unknown command");
      let command: IdeCommand;
      try {
        command = buildIdeCommand(request.data);
      } catch (failure) {
        throw new HttpError(reasonOf(failure));
      }
      this.#requireConnection();
      this.commands.push(command);
      if (this.ignores !== command.kind) this.#results.set(command.id, this.#runCommand(command));
      return jsonResponse({ id: command.id });
    });
    registerGet("/api/ide/result/:id", ({ params }) => {
      const result = this.#results.get(params.id);
      return jsonResponse(result ? { done: true, result } : { done: false });
    });
  }

  requireChat(id: string | null): Chat {
    const chat = this.#chats.find(({ summary }) => summary.id === id);
    if (!chat) throw new HttpError("Unknown agent");
    return chat;
  }

  updateChat(id: string, items: readonly IdeChatEntry[], changes: Partial<IdeAgentSummary> = {}): void {
    const chat = this.requireChat(id);
    chat.items = [...chat.items, ...items];
    chat.summary = { ...chat.summary, ...changes };
    chat.rev += 1;
  }

  /** Adds a permission request to a chat. */
  addRequest(id: string, request: Pick<IdeRequest, "id" | "name"> & Partial<IdeRequest>): void {
    const { pending } = this.requireChat(id).summary;
    this.updateChat(id, [], { pending: [...pending, { kind: "permission", actions: [], ...request }] });
  }

  /** Throws if the computer is offline. */
  #requireConnection(): void {
    if (this.trouble === "offline") throw new HttpError(relayFailureOf(TROUBLES.offline).message, 502);
  }

  #respond(answer: () => object): Response {
    return this.trouble ? sealedFileErrorReply(TROUBLES[this.trouble]) : jsonResponse({ ok: true, ...answer() });
  }

  #state(): IdeRemoteState {
    return {
      at: new Date(Date.now() - this.silentMs).toISOString(),
      host: "Mara's laptop",
      focus: this.focus,
      agents: this.#chats.map(({ summary }) => summary),
    };
  }

  #runCommand(command: IdeCommand): IdeCommandResult {
    const chat = this.requireChat(command.agentId);
    switch (command.kind) {
      case "send": {
        const photos = (command.images ?? []).map(({ upload }) => `\n\n![photo](ide-media:${upload})`);
        const message = command.text + photos.join("");
        if (chat.summary.status === "running") {
          chat.queue.push(message);
          chat.rev += 1;
          return { ok: true, note: "queued" };
        }
        this.#takeTurn(command.agentId, message);
        return { ok: true };
      }
      case "answer":
      case "permission":
        return this.#answerRequest(command);
      case "mode":
        this.updateChat(command.agentId, [], { mode: chat.summary.modes?.find(({ id }) => id === command.modeId) });
        return { ok: true };
      case "cancel":
        this.#endTurn(command.agentId, { k: "note", text: "Stopped from the phone" });
        return { ok: true };
      case "open":
        return this.#openFile(command.path);
      case "page":
        return { ok: true, media: this.#addMedia("Harbour", "text/html", SAMPLE_PAGE) };
    }
  }

  #answerRequest(command: Extract<IdeCommand, { requestId: string }>): IdeCommandResult {
    const { pending } = this.requireChat(command.agentId).summary;
    const request = pending.find(({ id }) => id === command.requestId);
    if (!request) return { ok: false, error: "This request was answered on the computer." };
    const rest = { pending: pending.filter((other) => other !== request), attentionReason: undefined };
    if (command.kind === "answer") {
      const text = Object.entries(command.answers).map(([header, answer]) => `${header}: ${answer}`);
      this.updateChat(command.agentId, [{ k: "user", text: text.join("\n") }], rest);
    } else {
      const isDenied = command.optionId === "deny";
      const status = isDenied ? "failed" : "done";
      this.updateChat(command.agentId, [{ k: "tool", name: request.name, summary: request.summary, status }], rest);
    }
    return { ok: true };
  }

  #openFile(path: string): IdeCommandResult {
    const name = path.slice(path.lastIndexOf("/") + 1);
    if (name.endsWith(".html")) return { ok: true, media: this.#addMedia(name, "text/html", SAMPLE_PAGE) };
    if (name.endsWith(".md")) return { ok: true, media: this.#addMedia(name, "text/markdown", SAMPLE_NOTES) };
    if (path.startsWith("src/"))
      return { ok: true, media: this.#addMedia(name, "text/plain", `// ${path}\n\nexport {};\n`) };
    return { ok: false, error: "That file is outside this chat's folder." };
  }

  #addMedia(name: string, mime: string, text: string): { id: string; name: string; mime: string } {
    const id = crypto.randomUUID().replaceAll("-", "");
    const bytes = new TextEncoder().encode(text);
    this.#media.set(id, { mime, name, data: btoa(String.fromCharCode(...bytes)) });
    return { id, name, mime };
  }

  #takeTurn(id: string, message: string): void {
    this.updateChat(id, [{ k: "user", text: message }], { status: "running" });
    const runStep = (index: number) => {
      if (this.requireChat(id).summary.status !== "running") return;
      const item = TURN[index];
      if (!item) return this.#endTurn(id);
      this.updateChat(id, [item]);
      setTimeout(runStep, STEP_MS, index + 1);
    };
    setTimeout(runStep, STEP_MS, 0);
  }

  #endTurn(id: string, ...items: readonly IdeChatEntry[]): void {
    const chat = this.requireChat(id);
    chat.items = chat.items.map((item) =>
      item.k === "tool" && item.status === "running" ? { ...item, status: "done" } : item,
    );
    this.updateChat(id, items, { status: "idle" });
    const next = chat.queue.shift();
    if (next !== undefined) this.#takeTurn(id, next);
  }
}

/** Draws a PNG with stripes of these colours. Returns it in base64. */
function drawPicture(colours: readonly string[]): string {
  const canvas = document.createElement("canvas");
  canvas.width = 720;
  canvas.height = 480;
  const context = canvas.getContext("2d");
  colours.forEach((colour, index) => {
    if (!context) return;
    context.fillStyle = colour;
    context.fillRect(0, (index * canvas.height) / colours.length, canvas.width, canvas.height);
  });
  return canvas.toDataURL("image/png").replace(/^.*,/, "");
}
