import { z } from "zod";
import type { AuditTrail } from "../audit/audit-trail";
import type { OpenCollection } from "../records/collection";

const installationSchema = z.object({
  projectId: z.string(),
  channel: z.enum(["slack", "inkbox", "sonvik", "quarnel"]),
  installedAt: z.string(),
  /** Additional fields of the API representation, such as `workspaceName`. */
  details: z.record(z.string(), z.string()),
  settings: z.record(z.string(), z.unknown()),
  encryptedKey: z.string().optional(),
});

export type Installation = z.infer<typeof installationSchema>;

export interface Installations {
  find(projectId: string, channel: string): Installation | undefined;
  /** Connects a channel. Keeps the settings of an earlier connection. */
  connect(wanted: Omit<Installation, "installedAt" | "settings">): Installation;
  replaceSettings(installation: Installation, settings: Installation["settings"]): Installation;
  disconnect(installation: Installation): void;
  /** Deletes all connections of a removed bot, with their keys. */
  eraseBot(projectId: string): void;
}

export function openInstallations(records: OpenCollection, audit: AuditTrail): Installations {
  const installations = records("channels", installationSchema);
  const find: Installations["find"] = (projectId, channel) => installations.get(`${projectId}/${channel}`);
  const recordChange = ({ projectId, channel }: Installation, action: string) =>
    audit.record({ projectId, actor: "human", action, resource: "channel", summary: channel });
  const save = (installation: Installation, action: string) => {
    installations.put(`${installation.projectId}/${installation.channel}`, installation);
    recordChange(installation, action);
    return installation;
  };
  return {
    find,
    connect(wanted) {
      const settings = find(wanted.projectId, wanted.channel)?.settings ?? {};
      return save({ ...wanted, settings, installedAt: new Date().toISOString() }, "connected");
    },
    replaceSettings: (installation, settings) => save({ ...installation, settings }, "changed"),
    disconnect(installation) {
      installations.purge((_, other) => other === installation);
      recordChange(installation, "disconnected");
    },
    eraseBot: (projectId) => installations.purge((_, installation) => installation.projectId === projectId),
  };
}
