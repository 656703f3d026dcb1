import type { Effects } from "./effect";

export const NOTICE_SHOWN_MS = 6000;

export const noticeEffects = {
  error({ message }, store) {
    if (message) store.showError(message);
  },

  notice({ notice }, store) {
    if (!notice) return;
    setTimeout(() => {
      if (store.state().notice === notice) store.apply({ type: "notice", notice: null });
    }, NOTICE_SHOWN_MS);
  },
} satisfies Effects;
