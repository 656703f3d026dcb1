import { type Changes, withMascotMotion } from "./changes";

export const computerChanges = {
  screenFrame(state, { botId, threadId, png, mime }) {
    const started = threadId ? { [botId]: false, [threadId]: false } : { [botId]: false };
    return withMascotMotion(
      {
        ...state,
        screens: { ...state.screens, [botId]: { png, mime, threadId } },
        provisioning: { ...state.provisioning, ...started },
      },
      botId,
      "success",
    );
  },

  provisioning(state, { botId, threadId, on }) {
    const key = threadId ?? botId;
    if ((state.provisioning[key] ?? false) === on) return state;
    const changed = { ...state, provisioning: { ...state.provisioning, [key]: on } };
    return on ? withMascotMotion(changed, botId, "launch") : changed;
  },

  computerAsk: (state, { ask }) =>
    state.computerAsks.some(({ id }) => id === ask.id)
      ? state
      : { ...state, computerAsks: [...state.computerAsks, ask] },

  computerAskDone: (state, { id }) => ({
    ...state,
    computerAsks: state.computerAsks.filter((ask) => ask.id !== id),
  }),

  computerControl: (state, { botId, held, helpReason }) => ({
    ...state,
    computerControl: { ...state.computerControl, [botId]: { held, helpReason } },
  }),
} satisfies Changes;
