import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import type { NewThreadRequest } from "@shared/links/new-thread-link";
import { folderName } from "@/lib/computer/execution";
import type { ExecutionTarget } from "@/lib/records/computer";

/** The response to a request to share a folder of this computer with a bot. */
export type SharedFolder =
  { readonly status: "approved"; readonly path: string } | { readonly status: "missing" | "unsupported" | "denied" };

/** The steps of opening a new-thread link. Each may reject with a message for the user. */
export interface NewThreadSteps {
  /** Whether the account has the bot. Reloads the list of bots if necessary. */
  readonly hasBot: (botId: string) => Promise<boolean>;
  readonly selectBot: (botId: string) => void;
  /** Reads the state of this computer. Resolves to null if no desktop app responds. */
  readonly localStatus: () => Promise<LocalComputerStatus | null>;
  readonly confirmConnect: (status: LocalComputerStatus) => Promise<boolean>;
  /**
   * Connects this computer to the signed-in account. Call it even if the computer is already connected, since that may
   * be to another account.
   */
  readonly connect: () => Promise<LocalComputerStatus>;
  readonly shareFolder: (botId: string, folder: string) => Promise<SharedFolder>;
  readonly createThread: (botId: string) => Promise<string | null>;
  readonly setExecution: (botId: string, threadId: string, target: ExecutionTarget) => void;
  readonly rename: (botId: string, threadId: string, title: string) => void;
  readonly notify: (message: string) => void;
  /** Shows an error with a button that runs `retry`. */
  readonly offerRetry: (error: unknown, retry: () => void) => void;
}

export type NewThreadOutcome =
  "opened" | "unknown-bot" | "no-this-pc" | "not-connected" | "folder-missing" | "failed" | "denied";

/** Opens a thread that works in a folder of this computer. Another program requests this with a link. */
export async function openNewThreadLink(request: NewThreadRequest, steps: NewThreadSteps): Promise<NewThreadOutcome> {
  const { botId } = request;
  try {
    if (!(await steps.hasBot(botId))) {
      steps.notify("Orvane IDE asked for an Orvane project this account can't see in Orvane Zoravar.");
      return "unknown-bot";
    }
    steps.selectBot(botId);
    return await openThread(request, steps);
  } catch (error) {
    steps.offerRetry(error, () => void openNewThreadLink(request, steps));
    return "failed";
  }
}

async function openThread(
  { botId, folder, title }: NewThreadRequest,
  steps: NewThreadSteps,
): Promise<NewThreadOutcome> {
  const name = `"${folderName(folder)}"`;
  const status = await steps.localStatus();
  if (!status) {
    steps.notify("This PC threads need Orvane Zoravar on this computer.");
    return "no-this-pc";
  }
  if (!isConnected(status) && !(await steps.confirmConnect(status))) {
    steps.notify(`Connect This PC to Orvane to start a thread in ${name}.`);
    return "not-connected";
  }
  const thisPc = await steps.connect();
  const { deviceId, deviceName } = thisPc;
  if (!isConnected(thisPc) || !deviceId) {
    steps.notify(`This PC didn't connect, so no thread was started in ${name}.`);
    return "not-connected";
  }

  const shared = await steps.shareFolder(botId, folder);
  switch (shared.status) {
    case "missing":
      steps.notify(`"${folder}" isn't a folder on this computer.`);
      return "folder-missing";
    case "unsupported":
      steps.notify("Update Orvane Zoravar to start This PC threads from Orvane IDE.");
      return "failed";
    case "denied":
      return "denied";
  }
  const threadId = await steps.createThread(botId);
  if (!threadId) return "failed";
  steps.setExecution(botId, threadId, { target: "computer", deviceId, deviceName, workingDirectory: shared.path });
  if (title) steps.rename(botId, threadId, title);
  return "opened";
}

function isConnected({ paired, deviceId }: LocalComputerStatus): boolean {
  return paired && deviceId !== null;
}
