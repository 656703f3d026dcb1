import { useState } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { focusComposer } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import type { ConnectRequest } from "@/lib/tools/connect-request";
import { useAppStore } from "@/store";
import { Button } from "@/ui";

/** A bot's request to connect an app. It opens the sign-in page, then drafts a confirmation for the user to send. */
export function ConnectRequestCard({ request: { app, url } }: { readonly request: ConnectRequest }) {
  const bot = useAppStore(({ bots, selectedId }) => bots.find(({ id }) => id === selectedId));
  const [isOpened, setOpened] = useState(false);
  const [isDone, setDone] = useState(false);
  const host = URL.canParse(url) ? new URL(url).host.replace(/^www\./, "") : "";

  function openSignInPage() {
    openExternalLink(url);
    setOpened(true);
  }
  function draftConfirmation() {
    if (!bot) return;
    appendToDraft(botDraftId(bot.id, bot.threadId), `I've connected ${app} — carry on.`);
    focusComposer();
    setDone(true);
  }
  return (
    <section
      data-testid="connect-request"
      data-tour={isDone ? undefined : "connector"}
      className="flex flex-col gap-3 rounded-lg border bg-card p-3.5"
    >
      <div className="flex items-start gap-3">
        <span
          aria-hidden="true"
          className="grid size-8 flex-none place-items-center rounded-md bg-warning-tint font-semibold text-warning"
        >
          {app.charAt(0).toUpperCase()}
        </span>
        <div className="min-w-0 flex-1">
          <p className="wrap-break-word font-medium">
            {translate("connectRequest.needs", { name: bot?.name ?? translate("connectRequest.yourBot"), app })}
          </p>
          <p className="wrap-break-word text-ink-secondary">
            {translate("connectRequest.signIn", { host: host || translate("connectRequest.appPage", { app }) })}
          </p>
        </div>
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        <Button variant={isOpened ? "raised" : "accent"} onClick={openSignInPage}>
          {translate(isOpened ? "connectRequest.openAgain" : "connectRequest.connect", { app })}
        </Button>
        {isOpened && (
          <Button variant="accent" disabled={isDone || !bot} onClick={draftConfirmation}>
            {translate(isDone ? "connectRequest.ready" : "connectRequest.done")}
          </Button>
        )}
      </div>
    </section>
  );
}
