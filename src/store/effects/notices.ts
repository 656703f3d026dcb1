import type { Effects } from "./effect";

export const noticeEffects = {
  error({ message }, store) {
    store.showError(message);
  },
} satisfies Effects;
