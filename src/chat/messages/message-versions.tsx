import { ChevronLeft, ChevronRight } from "lucide-react";
import { useEffect, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { isFocusLost } from "@/lib/overlays/focus";
import type { ChatMessage } from "@/lib/records/message";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { useChatThread, useIsIdle } from "../chat-thread";

export interface MessageVersionsProps {
  /** Oldest first. */
  readonly versions: readonly ChatMessage[];
  readonly messageId: string;
}

/** Arrows that switch between the versions of an edited message, each of which has its own branch. */
export function MessageVersions({ versions, messageId }: MessageVersionsProps) {
  const { botId, threadId } = useChatThread();
  const dispatch = useDispatch();
  const isIdle = useIsIdle();
  const index = versions.findIndex(({ id }) => id === messageId);
  const [previous, next] = [versions[index - 1], versions[index + 1]];
  const arrows = useRef<HTMLDivElement>(null);
  const isPressed = useRef(false);
  function showVersion(version: ChatMessage | undefined) {
    if (!version) return;
    isPressed.current = true;
    dispatch({ type: "switchBranch", botId, threadId, messageId: version.id });
  }
  // At the first or last version the clicked arrow becomes disabled, so move focus to the other one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it must run after each version change
  useEffect(() => {
    if (isPressed.current && isFocusLost()) arrows.current?.querySelector<HTMLElement>("button:enabled")?.focus();
    isPressed.current = false;
  }, [index]);
  return (
    <div ref={arrows} className="flex items-center text-ink-secondary text-sm">
      <IconButton
        icon={<ChevronLeft className="size-3.5" />}
        label={translate("chat.previousVersion")}
        disabled={!previous || !isIdle}
        data-stays-put=""
        onClick={() => showVersion(previous)}
      />
      <span className="fact">
        {index + 1}/{versions.length}
      </span>
      <IconButton
        icon={<ChevronRight className="size-3.5" />}
        label={translate("chat.nextVersion")}
        disabled={!next || !isIdle}
        data-stays-put=""
        onClick={() => showVersion(next)}
      />
    </div>
  );
}
