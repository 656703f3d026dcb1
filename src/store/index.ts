export { AppStoreProvider } from "./AppStoreProvider";
export type { AppAction } from "./actions";
export { type AppState, openThreadId } from "./app-state";
export { setReplyReader } from "./feed/reply-reader";
export { useAppStore, useDispatch, useStore, useStreamingText } from "./hooks";
