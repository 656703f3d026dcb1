import type { DesktopBridge } from "@shared/bridge";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { checked } from "@/lib/bridge/checked";
import {
  type CompanyBackupState,
  companyBackupListSchema,
  companyBackupStateSchema,
  preparedRestoreSchema,
} from "./company-records";

export type CompanyBackupsBridge = NonNullable<ReturnType<typeof companyBackupsBridge>>;

/**
 * The shell's API for an organisation that manages this desktop. Undefined in a remote client, which must not use it.
 */
export function organizationBridge(): DesktopBridge["organization"] {
  return isRemoteClient() ? undefined : desktopBridge()?.organization;
}

/** The shell's API for company backups, or null if it has none. A call rejects if the shell's response is malformed. */
export function companyBackupsBridge() {
  const bridge = organizationBridge() && desktopBridge()?.companyBackups;
  if (!bridge) return null;
  return {
    ...bridge,
    state: checked(companyBackupStateSchema, bridge.state),
    list: checked(companyBackupListSchema, bridge.list),
    // Older shells, from before daily backups, lack this method.
    configureSchedule: bridge.configureSchedule && checked(companyBackupStateSchema, bridge.configureSchedule),
    prepareRestore: checked(preparedRestoreSchema, bridge.prepareRestore),
    onState: (listener: (state: CompanyBackupState) => void) =>
      bridge.onState((pushed) => {
        const state = companyBackupStateSchema.safeParse(pushed);
        if (state.success) listener(state.data);
      }),
  };
}
