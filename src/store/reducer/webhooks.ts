import { type Changes, putRecord } from "./changes";

const MAX_ATTEMPTS = 2000;

export const webhookChanges = {
  webhooksHydrated: (state, { webhooks, attempts, ingress }) => ({
    ...state,
    webhooks,
    webhookAttempts: attempts,
    webhookIngress: ingress,
  }),
  webhookPatched: (state, { webhook }) => ({ ...state, webhooks: putRecord(state.webhooks, webhook) }),
  webhookDeleted: (state, { webhookId }) => ({
    ...state,
    webhooks: state.webhooks.filter(({ id }) => id !== webhookId),
    webhookAttempts: state.webhookAttempts.filter((attempt) => attempt.webhookId !== webhookId),
  }),
  webhookAttempted(state, { attempt }) {
    const index = state.webhookAttempts.findIndex(({ id }) => id === attempt.id);
    const attempts = index < 0 ? [...state.webhookAttempts, attempt] : state.webhookAttempts.with(index, attempt);
    return { ...state, webhookAttempts: attempts.slice(-MAX_ATTEMPTS) };
  },
} satisfies Changes;
