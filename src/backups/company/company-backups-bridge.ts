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

/** What the shell offers only on a desktop that an organisation manages. A remote client uses neither. */
export function organizationBridge(): DesktopBridge["organization"] {
  return isRemoteClient() ? undefined : desktopBridge()?.organization;
}

/** Null if the page runs without it. A call rejects if the shell's response is malformed. */
export function companyBackupsBridge() {
  const bridge = organizationBridge() && desktopBridge()?.companyBackups;
  if (!bridge) return null;
  return {
    ...bridge,
    state: checked(companyBackupStateSchema, bridge.state),
    list: checked(companyBackupListSchema, bridge.list),
    // Shells before the daily backup lack it.
    configureSchedule: bridge.configureSchedule && checked(companyBackupStateSchema, bridge.configureSchedule),
    prepareRestore: checked(preparedRestoreSchema, bridge.prepareRestore),
    onState: (listener: (state: CompanyBackupState) => void) =>
      bridge.onState((pushed) => {
        const state = companyBackupStateSchema.safeParse(pushed);
        if (state.success) listener(state.data);
      }),
  };
}
