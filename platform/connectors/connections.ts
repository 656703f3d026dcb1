import { z } from "zod";
import type { AuditTrail } from "../audit/audit-trail";
import type { OpenCollection } from "../records/collection";

const connectionSchema = z.object({
  connectionId: z.string(),
  projectId: z.string(),
  /** The app's slug. */
  app: z.string(),
  /** Distinguishes several accounts of one app. Empty for an app that needs no account. */
  label: z.string(),
  /** The user who connected the account. */
  userId: z.string(),
  notes: z.array(z.string()),
});

/** An account of an app that a bot can use. */
export type Connection = z.infer<typeof connectionSchema>;

export interface Connections {
  ofProject(projectId: string): Connection[];
  ofApp(projectId: string, app: string): Connection[];
  /** Finds an account. Labels are case-insensitive. */
  find(projectId: string, app: string, label: string): Connection | undefined;
  add(wanted: Omit<Connection, "connectionId" | "notes">): Connection;
  /** Adds a note to an account and returns the changed account. */
  addNote(connection: Connection, note: string): Connection;
  /** Deletes the account and its notes. */
  revoke(connection: Connection): void;
  /** Deletes all accounts of a removed bot. */
  eraseBot(projectId: string): void;
}

/**
 * Opens the connected accounts. A person's account can be used only while `isBotAccessibleTo` allows that person to use
 * the bot. People who have lost access could not disconnect their accounts themselves.
 */
export function openConnections(
  records: OpenCollection,
  audit: AuditTrail,
  isBotAccessibleTo: (projectId: string, userId: string) => boolean,
): Connections {
  const connections = records("connections", connectionSchema);
  const ofProject = (projectId: string) =>
    connections
      .values()
      .filter((connection) => connection.projectId === projectId)
      .filter(({ label, userId }) => label === "" || isBotAccessibleTo(projectId, userId));
  const ofApp = (projectId: string, app: string) => ofProject(projectId).filter((connection) => connection.app === app);
  const recordChange = ({ projectId, app, label }: Connection, action: string) => {
    if (label)
      audit.record({ projectId, actor: "human", action, resource: "connected_app", summary: `${app} ${label}` });
  };
  return {
    ofProject,
    ofApp,
    find: (projectId, app, label) =>
      ofApp(projectId, app).find((connection) => connection.label.toLowerCase() === label.toLowerCase()),
    add(wanted) {
      const connection = { ...wanted, connectionId: crypto.randomUUID(), notes: [] };
      connections.put(connection.connectionId, connection);
      recordChange(connection, "connected");
      return connection;
    },
    addNote(connection, note) {
      const changed = { ...connection, notes: [...connection.notes, note] };
      connections.put(connection.connectionId, changed);
      return changed;
    },
    revoke(connection) {
      connections.purge((id) => id === connection.connectionId);
      recordChange(connection, "disconnected");
    },
    eraseBot: (projectId) => connections.purge((_, connection) => connection.projectId === projectId),
  };
}
