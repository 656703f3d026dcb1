import type { DesktopBridge } from "@shared/bridge";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { withValidatedResult } from "@/lib/bridge/with-validated-result";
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
    state: withValidatedResult(companyBackupStateSchema, bridge.state),
    list: withValidatedResult(companyBackupListSchema, bridge.list),
    // Older shells, from before daily backups, lack this method.
    configureSchedule:
      bridge.configureSchedule && withValidatedResult(companyBackupStateSchema, bridge.configureSchedule),
    prepareRestore: withValidatedResult(preparedRestoreSchema, bridge.prepareRestore),
    onState: (listener: (state: CompanyBackupState) => void) =>
      bridge.onState((pushed) => {
        const state = companyBackupStateSchema.safeParse(pushed);
        if (state.success) listener(state.data);
      }),
  };
}
