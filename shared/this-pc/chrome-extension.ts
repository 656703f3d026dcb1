import { z } from "zod";
import { processProof } from "../start/process-proof";

/**
 * The messages of the extension with which bots work in the user's own browser. The browser starts the native host
 * (`worker/chrome-host`), which relays messages between the extension and the worker in the browser's own format.
 */

/** The name under which the native host is registered. The extension connects to it. */
export const CHROME_HOST_NAME = "com.orvane.zoravar";

/**
 * The ids of the extension: when loaded from its folder, where the key in its manifest determines the id, and when
 * installed from the store.
 */
export const CHROME_EXTENSION_IDS = ["ghgojnpobdpndabmplefmcgjpmbdpbeb", "peiehnegejlbalkeglbbagmmpodppjcc"] as const;

/** The content of the file by which the native host finds the worker. The file exists while the app runs. */
export const chromeBridgeFile = z.object({
  /** The path of the worker's socket or named pipe. */
  pipe: z.string(),
  /** The token that the native host must send first, as a message of its own. */
  token: z.string(),
  /**
   * Proves that the worker listens at `pipe`. After a crash, another user's program could listen there and control the
   * user's browser.
   */
  proof: processProof,
});

const tab = z.object({
  tabId: z.number(),
  /** The DevTools description of the page in the tab. */
  targetInfo: z.looseObject({ targetId: z.string(), url: z.string() }),
});

export type UserTab = z.infer<typeof tab>;

const parameters = z.record(z.string(), z.unknown());

export const fromExtension = z.discriminatedUnion("type", [
  /** The first message. It is sent again whenever the user switches to another window of this browser. */
  z.object({ type: z.literal("hello"), version: z.string(), userAgent: z.string() }),
  z.object({
    type: z.literal("response"),
    id: z.number(),
    result: z.unknown().optional(),
    error: z.string().optional(),
  }),
  /** A DevTools event from a tab. Events from a frame or worker inside the tab have a session id. */
  z.object({
    type: z.literal("event"),
    tabId: z.number(),
    sessionId: z.string().optional(),
    method: z.string(),
    params: parameters.optional(),
  }),
  /** A page in a bot's tab opened another tab, which the bot now controls too. */
  z.object({ type: z.literal("opened"), openerTabId: z.number(), tab }),
  /** The bot lost the tab: the user closed it or took it back, or it shows a PDF, which extensions cannot control. */
  z.object({ type: z.literal("released"), tabId: z.number() }),
]);

export type FromExtension = z.infer<typeof fromExtension>;

/** A request to the extension. It answers each with a `response` that has the same id. */
export type ExtensionRequest =
  /** Attaches to the tab that the user is currently viewing. The result is a `UserTab`. */
  | { readonly type: "take" }
  /** Opens a tab and attaches to it. The result is a `UserTab`. */
  | { readonly type: "open"; readonly url: string }
  /** Sends a DevTools command. */
  | {
      readonly type: "command";
      readonly tabId: number;
      readonly sessionId?: string | undefined;
      readonly method: string;
      readonly params?: Readonly<Record<string, unknown>> | undefined;
    }
  /** Returns the tab to the user in its current state. */
  | { readonly type: "release"; readonly tabId: number };

export const userTab = tab;
