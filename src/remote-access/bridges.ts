import type {
  CompanionAccountBridge,
  CompanionBridge,
  ComputerSharingBridge,
  RemoteClientBridge,
  SavedWorkspacesBridge,
} from "@shared/bridge/remote-access";
import {
  accessGrantSchema,
  chosenFolderSchema,
  companionAccountStateSchema,
  companionStateSchema,
  remoteClientStateSchema,
  savedWorkspacesStateSchema,
  workspaceAddedSchema,
} from "@shared/bridge/remote-access";
import { desktopBridge } from "@/lib/bridge/bridge";
import { withValidatedResult } from "@/lib/bridge/with-validated-result";

/**
 * The bridge's namespaces for remote access. Each is null if the page runs without it. A call rejects if the shell's
 * response is malformed.
 */

export function companionBridge(): CompanionBridge | null {
  const bridge = desktopBridge()?.companion;
  if (!bridge) return null;
  return {
    state: withValidatedResult(companionStateSchema.nullable(), bridge.state),
    start: withValidatedResult(companionStateSchema, bridge.start),
    stop: withValidatedResult(companionStateSchema, bridge.stop),
    refreshTailscale: withValidatedResult(companionStateSchema, bridge.refreshTailscale),
    keepAwake: withValidatedResult(companionStateSchema, bridge.keepAwake),
    pairing: withValidatedResult(companionStateSchema, bridge.pairing),
    cloudZoravar: withValidatedResult(companionStateSchema, bridge.cloudZoravar),
    revoke: withValidatedResult(companionStateSchema, bridge.revoke),
  };
}

export function companionAccountBridge(): CompanionAccountBridge | null {
  const bridge = desktopBridge()?.companionAccount;
  if (!bridge) return null;
  return {
    state: withValidatedResult(companionAccountStateSchema.nullable(), bridge.state),
    requestCode: withValidatedResult(companionAccountStateSchema, bridge.requestCode),
    verifyCode: withValidatedResult(companionAccountStateSchema, bridge.verifyCode),
    retry: withValidatedResult(companionAccountStateSchema, bridge.retry),
    signOut: withValidatedResult(companionAccountStateSchema, bridge.signOut),
  };
}

export function remoteClientBridge(): RemoteClientBridge | null {
  const bridge = desktopBridge()?.remoteClient;
  return bridge ? { ...bridge, state: withValidatedResult(remoteClientStateSchema, bridge.state) } : null;
}

export function savedWorkspacesBridge(): SavedWorkspacesBridge | null {
  const bridge = desktopBridge()?.environments;
  if (!bridge) return null;
  return {
    ...bridge,
    state: withValidatedResult(savedWorkspacesStateSchema, bridge.state),
    addFromLink: withValidatedResult(workspaceAddedSchema, bridge.addFromLink),
  };
}

export function computerSharingBridge(): ComputerSharingBridge | null {
  const bridge = desktopBridge()?.computerSharing;
  if (!bridge) return null;
  return {
    state: withValidatedResult(accessGrantSchema, bridge.state),
    chooseFolder: withValidatedResult(chosenFolderSchema, bridge.chooseFolder),
    save: withValidatedResult(accessGrantSchema.nullish(), bridge.save),
    revoke: withValidatedResult(accessGrantSchema.nullish(), bridge.revoke),
  };
}
