import { ExternalLink, Laptop } from "lucide-react";
import type { ReactNode } from "react";
import { codeModeAvailable } from "@/lib/app-mode/app-mode";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { showError } from "@/lib/notices/notices";
import { Button, Tooltip } from "@/ui";
import { canViewOnWeb, openThreadOnWeb } from "./thread-on-web";
import type { SharedThread } from "./use-thread-sharing";

export const ViewOnWebButton = memo(function ViewOnWebButton({ botId, threadId }: SharedThread) {
  if (!canViewOnWeb(threadId)) return null;
  return (
    <HandOffButton
      icon={<ExternalLink />}
      text={translate("chat.viewOnWeb")}
      label={translate("chat.viewOnWebHint")}
      onClick={() => openThreadOnWeb(botId, threadId)}
    />
  );
});

export const ContinueOnThisPcButton = memo(function ContinueOnThisPcButton({ botId, threadId }: SharedThread) {
  const openChat = desktopBridge()?.code?.openChat;
  if (!threadId || !openChat || !codeModeAvailable()) return null;
  return (
    <HandOffButton
      icon={<Laptop />}
      text="On this PC"
      label="Carry this chat on with an engine on this PC"
      hint="Carry this chat on with an engine on this PC (opens Code mode)"
      onClick={() => void openChat(botId, threadId).catch((error) => showError(error, { title: "On this PC" }))}
    />
  );
});

interface HandOffButtonProps {
  readonly icon: ReactNode;
  /** The button's text. It is visible only in a wide header. */
  readonly text: string;
  readonly label: string;
  readonly hint?: string;
  readonly onClick: () => void;
}

function HandOffButton({ icon, text, label, hint = label, onClick }: HandOffButtonProps) {
  return (
    <Tooltip text={hint}>
      <Button
        data-hand-off
        variant="plain"
        icon={icon}
        aria-label={label}
        className="@max-5xl:px-1.5"
        onClick={onClick}
      >
        <span className="@max-5xl:sr-only">{text}</span>
      </Button>
    </Tooltip>
  );
}
