export type { AppAction } from "./actions";
export { type AppState, openThreadId, ownsThread, selectedBot } from "./app-state";
export { AppStoreProvider } from "./app-store-provider";
export { setReplyReader } from "./feed/reply-reader";
export { useAppStore, useDispatch, useStore } from "./hooks";
export type { BotPatch } from "./settings/settings-patch";
export { useOnComputerStart } from "./use-on-computer-start";
export { useSaveConfig } from "./use-save-config";
export { useSaveKey } from "./use-save-key";
