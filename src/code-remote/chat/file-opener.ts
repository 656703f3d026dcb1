import type { IdeMediaRef } from "@shared/code-remote/records";
import { linkedPath } from "@shared/links/linked-path";
import { lastSegment } from "@shared/values/last-segment";
import { checkSvg } from "@/lib/images/check-svg";
import { Observable } from "@/lib/observable/observable";
import { readIdeMedia } from "../relay";
import type { ChatItemActions } from "../transcript/chat-item-actions";
import { mediaDataUrl } from "../viewer/media-data";
import type { IdeViewerTarget } from "../viewer/viewer-target";
import type { IdeAgentChat } from "./agent-chat";
import { IDE_LONG_POLL_DELAYS, runIdeCommand } from "./run-ide-command";

const OLD_CODE_APP =
  "Opening files and pages from your phone needs Orvane Code 0.1.9 or later. Update it on your computer (Settings › About › Check for updates), then try again.";
const NOT_SENT_YET = "Your computer hasn't sent it yet. A big file can take a moment; try again.";

interface Request {
  /** Identifies the file or page, so that it is fetched only once per revision of the transcript. */
  readonly key: string;
  readonly name: string;
  /** The text that is shown while the computer prepares the file or page. */
  readonly label: string;
  readonly command: { readonly kind: "open"; readonly path: string } | { readonly kind: "page"; readonly url: string };
}

/** Fetches files and pages from the computer for the viewer of an open chat. */
export class IdeFileOpener implements ChatItemActions {
  readonly viewer = new Observable<{ readonly target?: IdeViewerTarget }>({});
  readonly #chat: IdeAgentChat;
  /** What was fetched, with the transcript's revision at that time: the agent may have changed the file since. */
  readonly #media = new Map<string, { readonly ref: IdeMediaRef; readonly rev: number | undefined }>();
  /** Identifies the latest request. Responses to earlier ones must not change the viewer. */
  #lastRequest: object = {};

  constructor(chat: IdeAgentChat) {
    this.#chat = chat;
  }

  readonly onOpen = (target: IdeViewerTarget): void => this.#showTarget(target);

  readonly closeViewer = (): void => this.#showTarget(undefined);

  readonly onOpenFile = (path: string): void =>
    void this.#openFromComputer({
      key: `file:${path}`,
      name: lastSegment(path),
      label: "Getting it from your computer…",
      command: { kind: "open", path },
    });

  readonly onOpenPage = (url: string): void =>
    void this.#openFromComputer({
      key: `page:${url}`,
      name: url.replace(/^https?:\/\//i, ""),
      label: "Getting the page from your computer…",
      command: { kind: "page", url },
    });

  #showTarget(target: IdeViewerTarget | undefined): void {
    this.#lastRequest = {};
    this.viewer.change({ target });
  }

  async #openFromComputer(request: Request): Promise<void> {
    const { key, name, label, command } = request;
    const retry = () => {
      this.#media.delete(key);
      void this.#openFromComputer(request);
    };
    this.#lastRequest = request;
    const showIfLatest = (target: IdeViewerTarget) => {
      if (this.#lastRequest === request) this.viewer.change({ target });
    };
    const loadImage =
      command.kind === "open" ? (path: string) => this.#loadImage(folderOf(command.path), path) : undefined;
    const { agent } = this.#chat;
    if (!agent.modes) return showIfLatest({ kind: "problem", name, message: OLD_CODE_APP });
    const rev = this.#chat.state.get().detail?.rev;
    const known = this.#media.get(key);
    if (known && known.rev === rev) return showIfLatest({ kind: "media", ref: known.ref, retry, loadImage });

    showIfLatest({ kind: "pending", name, label });
    const outcome = await runIdeCommand({ ...command, agentId: agent.id }, { delays: IDE_LONG_POLL_DELAYS });
    const media = outcome.kind === "done" ? outcome.result.media : undefined;
    if (media) {
      this.#media.set(key, { ref: media, rev });
      showIfLatest({ kind: "media", ref: media, retry, loadImage });
    } else {
      showIfLatest({
        kind: "problem",
        name,
        message: outcome.kind === "failed" ? outcome.message : NOT_SENT_YET,
        retry,
      });
    }
    await this.#chat.load();
  }

  async #loadImage(folder: string, reference: string): Promise<string | undefined> {
    const written = linkedPath(reference);
    const path = /^(?:[\\/]|[a-z]:)/i.test(written) ? written : folder + written;
    const command = { kind: "open", path, agentId: this.#chat.agent.id } as const;
    const outcome = await runIdeCommand(command, { delays: IDE_LONG_POLL_DELAYS });
    const media = outcome.kind === "done" ? outcome.result.media : undefined;
    const response = media && (await readIdeMedia(media.id));
    if (!response?.ok || !response.mime.startsWith("image/")) return undefined;
    const url = mediaDataUrl(response);
    await checkSvg(url);
    return url;
  }
}

/** The path of a file's folder with its last separator; empty for a file in the chat's folder. */
function folderOf(path: string): string {
  return path.slice(0, path.length - lastSegment(path).length);
}
