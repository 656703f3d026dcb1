import { z } from "zod";
import { type App, findApp } from "./apps";
import type { ConnectorHandler } from "./bot-connectors";
import type { Connection, Connections } from "./connections";

const account = z.string().default("");
const addNote = z.object({ account, text: z.string().min(1).max(10_000) });
const listNotes = z.object({ account });

interface AppAction {
  readonly path: string;
  readonly name: string;
  readonly description: string;
  readonly risk: "read" | "write";
  readonly input: z.ZodType<{ account: string; text?: string }>;
}

/** The actions that every app offers. */
export const APP_ACTIONS: readonly AppAction[] = [
  { path: "add_note", name: "Add note", description: "Adds a note to the account", risk: "write", input: addNote },
  { path: "list_notes", name: "List notes", description: "Lists the account's notes", risk: "read", input: listNotes },
];

/** Handles calls to apps. Each call adds a note to an account or lists its notes, after the user's approval. */
export function appCalls(connections: Connections): ConnectorHandler {
  return async ({ projectId, ownerId }, { connector, action, args }, { allow }) => {
    const app = findApp(connector);
    if (!app) throw new Error(`There is no app "${connector}"`);
    const input = APP_ACTIONS.find(({ path }) => path === action)?.input.safeParse(args);
    if (!input) throw new Error(`${app.name} has no action "${action}"`);
    if (!input.success) throw new Error(`${app.name} can't use these arguments. ${z.prettifyError(input.error)}`);
    const { account, text } = input.data;
    const resolveConnection = () =>
      app.needsNoAccount ? findOrCreateConnection(projectId, ownerId, app) : requireConnection(projectId, account, app);
    resolveConnection();
    await allow();
    const connection = resolveConnection(); // The account may have been disconnected while the request was open.
    const { label, notes } = text === undefined ? connection : connections.addNote(connection, text);
    return { account: label, notes };
  };

  function findOrCreateConnection(projectId: string, userId: string, { slug }: App): Connection {
    const known = connections.find(projectId, slug, "");
    return known ?? connections.add({ projectId, app: slug, userId, label: "" });
  }

  /** Returns the bot's account with this label. Without a label, returns the bot's only account of the app. */
  function requireConnection(projectId: string, label: string, { slug, name }: App): Connection {
    const accounts = connections.ofApp(projectId, slug);
    const [only, ...others] = accounts;
    const wanted = label ? connections.find(projectId, slug, label) : others.length === 0 ? only : undefined;
    if (wanted) return wanted;
    if (!only) throw new Error(`${name} is not connected to this bot`);
    const labels = accounts.map((account) => `"${account.label}"`).join(", ");
    const problem = label ? `This bot has no ${name} account "${label}"` : `Say which ${name} account to use`;
    throw new Error(`${problem}. It has ${labels}`);
  }
}
