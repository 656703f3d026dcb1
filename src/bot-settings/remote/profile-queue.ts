import { reasonOf } from "@shared/errors/reason";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { botPath } from "../bot-api";

interface ProfileQueueState {
  readonly isSaving: boolean;
  /** Why the last request failed; empty once a later one starts. */
  readonly error: string;
  /** The fields whose last change has failed. */
  readonly refused: readonly string[];
}

/** The queues with unsent changes, by bot id. A panel that opens meanwhile reuses its bot's queue. */
const sending = new Map<string, ProfileQueue>();

export function profileQueueOf(botId: string, onSaved: (bot: Bot) => void): ProfileQueue {
  return sending.get(botId) ?? new ProfileQueue(botId, onSaved);
}

/**
 * Saves a bot's profile on its host, one request at a time. Changes made during a request are combined in the next one.
 * Every change is sent exactly once, even if an earlier request has failed or the panel has closed.
 */
export class ProfileQueue extends Observable<ProfileQueueState> {
  readonly #botId: string;
  readonly #onSaved: (bot: Bot) => void;
  #queued: Partial<Bot> | undefined;
  #loop: Promise<void> | undefined;

  constructor(botId: string, onSaved: (bot: Bot) => void) {
    super({ isSaving: false, error: "", refused: [] });
    this.#botId = botId;
    this.#onSaved = onSaved;
  }

  /** Resolves when no change is left to send. Never rejects: the state has the error. */
  readonly queueProfilePatch = (patch: Partial<Bot>): Promise<void> => {
    this.#queued = { ...this.#queued, ...patch };
    this.#loop ??= this.#sendQueued();
    return this.#loop;
  };

  showSaveError(error: unknown): void {
    this.change({ error: reasonOf(error) });
  }

  async #sendQueued(): Promise<void> {
    sending.set(this.#botId, this);
    while (this.#queued) {
      const json = this.#queued;
      this.#queued = undefined;
      const fields = Object.keys(json);
      const refused = this.get().refused.filter((field) => !fields.includes(field));
      this.change({ isSaving: true, error: "", refused });
      try {
        const path = botPath(this.#botId, "profile");
        const { bot } = await fetchLocalApi<{ readonly bot: Bot }>(path, { method: "PATCH", json });
        this.#onSaved(bot);
      } catch (failure) {
        const error = reasonOf(failure) || "Could not update this agent.";
        this.change({ error, refused: [...refused, ...fields] });
        if (!this.isObserved) {
          const tryAgain = { label: translate("common.tryAgain"), run: () => void this.queueProfilePatch(json) };
          showError(error, { title: "Remote agent settings", action: tryAgain, shownMs: Number.POSITIVE_INFINITY });
        }
      }
    }
    this.#loop = undefined;
    sending.delete(this.#botId);
    this.change({ isSaving: false });
  }
}
