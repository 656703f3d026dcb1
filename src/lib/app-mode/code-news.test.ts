// @vitest-environment happy-dom
import type { CodeBridge } from "@shared/bridge/code";
import type { CodeNews } from "@shared/code/news";
import { expect, onTestFinished, test, vi } from "vitest";
import { shownNotices } from "../notices/notices";
import { setAppMode } from "./app-mode";
import { codeNews, followCodeNews } from "./code-news";

test("news of a chat notifies until code mode shows or its request is answered, and a failure shows as a notice", () => {
  const shown = vi.fn();
  class FakeNotification {
    static permission = "granted";
    onclick?: () => void;
    close = vi.fn();
    constructor(title: string, { body }: NotificationOptions) {
      shown(title, body, this);
    }
  }
  let report: (news: CodeNews) => void = () => {};
  let setWaiting: (count: number) => void = () => {};
  const openLink = vi.fn();
  const code = {
    onWaiting: (listener: typeof setWaiting) => {
      setWaiting = listener;
      return () => {};
    },
    onNews: (listener: typeof report) => {
      report = listener;
      return () => {};
    },
    hide: async () => {},
    openLink,
  };
  vi.stubGlobal("Notification", FakeNotification);
  vi.stubGlobal("vyr", { code });
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(followCodeNews(code as unknown as CodeBridge));

  report({ link: "orvane-ide://h/s/agent/a", title: "Garden", body: "Waits for you" });
  const [title, body, notification] = shown.mock.lastCall ?? [];
  expect([title, body, codeNews.get().isUnseen]).toEqual(["Garden", "Waits for you", true]);
  notification.onclick();
  expect(openLink).toHaveBeenCalledWith("orvane-ide://h/s/agent/a");
  setAppMode("code");
  expect(notification.close).toHaveBeenCalled();
  expect(codeNews.get().isUnseen).toBe(false);

  report({ link: "orvane-ide://h/s/agent/b", title: "Shed", body: "Waits for you" });
  const next = shown.mock.lastCall?.[2];
  setWaiting(2);
  setWaiting(1);
  report({ link: "orvane-ide://h/s/agent/a", title: "Garden", body: "" });
  expect(next.close).not.toHaveBeenCalled();
  report({ link: "orvane-ide://h/s/agent/b", title: "Shed", body: "" });
  expect(next.close).toHaveBeenCalled();

  setAppMode("orvane");
  report({ title: "Orvane Code", body: "No answer" });
  expect(shown).toHaveBeenCalledTimes(2);
  expect(shownNotices.get().notices).toMatchObject([{ title: "Orvane Code", text: "No answer", isError: true }]);
});
