import { type Changes, withMascotMotion } from "./changes";

/** One-off requests to the UI: scroll targets and avatar motions. */
export const noticeChanges = {
  revealThread: (state, { threadId }) => ({
    ...state,
    revealThread: { threadId, nonce: (state.revealThread?.nonce ?? 0) + 1 },
  }),
  focusMessage: (state, { threadId, messageId, text }) => ({
    ...state,
    focusMessage: { threadId, messageId, text, nonce: (state.focusMessage?.nonce ?? 0) + 1, consumed: false },
  }),
  focusMessageConsumed: (state, { nonce }) =>
    state.focusMessage?.nonce === nonce ? { ...state, focusMessage: { ...state.focusMessage, consumed: true } } : state,
  error: (state) => (state.selectedId ? withMascotMotion(state, state.selectedId, "alert") : state),
  mascotMotionEnded: (state, { nonce }) =>
    state.mascotMotion?.nonce === nonce ? { ...state, mascotMotion: null } : state,
} satisfies Changes;
