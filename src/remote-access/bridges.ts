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
import { checked } from "@/lib/bridge/checked";

/**
 * The bridge's namespaces for remote access. Each is null if the page runs without it. A call rejects if the shell's
 * response is malformed.
 */

export function companionBridge(): CompanionBridge | null {
  const bridge = desktopBridge()?.companion;
  if (!bridge) return null;
  return {
    state: checked(companionStateSchema.nullable(), bridge.state),
    start: checked(companionStateSchema, bridge.start),
    stop: checked(companionStateSchema, bridge.stop),
    refreshTailscale: checked(companionStateSchema, bridge.refreshTailscale),
    keepAwake: checked(companionStateSchema, bridge.keepAwake),
    pairing: checked(companionStateSchema, bridge.pairing),
    cloudZoravar: checked(companionStateSchema, bridge.cloudZoravar),
    revoke: checked(companionStateSchema, bridge.revoke),
  };
}

export function companionAccountBridge(): CompanionAccountBridge | null {
  const bridge = desktopBridge()?.companionAccount;
  if (!bridge) return null;
  return {
    state: checked(companionAccountStateSchema.nullable(), bridge.state),
    requestCode: checked(companionAccountStateSchema, bridge.requestCode),
    verifyCode: checked(companionAccountStateSchema, bridge.verifyCode),
    retry: checked(companionAccountStateSchema, bridge.retry),
    signOut: checked(companionAccountStateSchema, bridge.signOut),
  };
}

export function remoteClientBridge(): RemoteClientBridge | null {
  const bridge = desktopBridge()?.remoteClient;
  return bridge ? { ...bridge, state: checked(remoteClientStateSchema, bridge.state) } : null;
}

export function savedWorkspacesBridge(): SavedWorkspacesBridge | null {
  const bridge = desktopBridge()?.environments;
  if (!bridge) return null;
  return {
    ...bridge,
    state: checked(savedWorkspacesStateSchema, bridge.state),
    addFromLink: checked(workspaceAddedSchema, bridge.addFromLink),
  };
}

export function computerSharingBridge(): ComputerSharingBridge | null {
  const bridge = desktopBridge()?.computerSharing;
  if (!bridge) return null;
  return {
    state: checked(accessGrantSchema, bridge.state),
    chooseFolder: checked(chosenFolderSchema, bridge.chooseFolder),
    save: checked(accessGrantSchema.nullish(), bridge.save),
    revoke: checked(accessGrantSchema.nullish(), bridge.revoke),
  };
}
