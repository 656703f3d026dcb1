import { z } from "zod";
import { processProof } from "../start/process-proof";

/**
 * The extension with which bots work in the user's own browser. The browser starts the native host (`worker/chrome-host`)
 * for it, which passes its messages on to the worker and back, in the browser's own format.
 */

/** The name under which the native host is registered. The extension connects to it. */
export const CHROME_HOST_NAME = "com.orvane.zoravar";

/** The extension when it is loaded from its folder, by the key in its manifest, and when it is installed from the store. */
export const CHROME_EXTENSION_IDS = ["ghgojnpobdpndabmplefmcgjpmbdpbeb", "peiehnegejlbalkeglbbagmmpodppjcc"] as const;

/** The file by which the native host finds the worker. It exists while the app runs. */
export const chromeBridgeFile = z.object({
  /** The worker's socket or named pipe. */
  pipe: z.string(),
  /** The first thing that the host sends, as a message of its own. */
  token: z.string(),
  /** After a crash, another user's program may listen at `pipe`, and would command the user's browser. */
  proof: processProof,
});

const tab = z.object({
  tabId: z.number(),
  /** The DevTools description of the tab's page. */
  targetInfo: z.looseObject({ targetId: z.string(), url: z.string() }),
});

export type UserTab = z.infer<typeof tab>;

const parameters = z.record(z.string(), z.unknown());

export const fromExtension = z.discriminatedUnion("type", [
  /** The first message; sent again whenever the user turns to another window of this browser. */
  z.object({ type: z.literal("hello"), version: z.string(), userAgent: z.string() }),
  z.object({ type: z.literal("response"), id: z.number(), result: z.unknown(), error: z.string().optional() }),
  /** A DevTools event of a tab, or of a frame or worker in it, which then has a session. */
  z.object({
    type: z.literal("event"),
    tabId: z.number(),
    sessionId: z.string().optional(),
    method: z.string(),
    params: parameters.optional(),
  }),
  /** A page of a bot's tab has opened another tab, which now is the bot's too. */
  z.object({ type: z.literal("opened"), openerTabId: z.number(), tab }),
  /** The user closed the tab or took it back. */
  z.object({ type: z.literal("released"), tabId: z.number() }),
]);

export type FromExtension = z.infer<typeof fromExtension>;

/** Every request gets a `response` with its id. */
export type ExtensionRequest =
  /** Attaches to the tab that the user is looking at; the result is a `UserTab`. */
  | { readonly type: "take" }
  /** Opens a tab and attaches to it; the result is a `UserTab`. */
  | { readonly type: "open"; readonly url: string }
  /** Sends a DevTools command. */
  | {
      readonly type: "command";
      readonly tabId: number;
      readonly sessionId?: string | undefined;
      readonly method: string;
      readonly params?: object | undefined;
    }
  /** Gives the tab back to the user, as it is. */
  | { readonly type: "release"; readonly tabId: number };

export const userTab = tab;
