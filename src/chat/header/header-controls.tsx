import { Monitor, Search } from "lucide-react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { useAppStore, useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { FaceToFaceButton, MeetingCaptureButton } from "@/voice";
import { ModelPicker } from "../models/model-picker";
import { ContinueOnThisPcButton, ViewOnWebButton } from "../sharing/hand-off-buttons";
import { BotThreadSwitcher } from "../switcher/store-switchers";
import { BotShareMenu } from "./bot-share-menu";
import type { ThreadToolsProps } from "./thread-tools-props";
import { UsageChip } from "./usage-chip";

/**
 * The controls at the right of the header, outside the phone layout. Some are hidden while the header is narrow. The
 * controls that appear with the first message or change their width are on the left, so that the other buttons never
 * move.
 */
export function HeaderControls(tools: ThreadToolsProps) {
  const { bot, threadKey, isFindOpen, onFind } = tools;
  const isLocal = !isRemoteClient();
  return (
    <>
      <div className="contents @max-3xl:hidden">
        <ThreadCost bot={bot} />
      </div>
      {isLocal && <ContinueOnThisPcButton botId={bot.id} threadId={bot.threadId} />}
      {isLocal && <ViewOnWebButton botId={bot.id} threadId={bot.threadId} />}
      <IconButton
        icon={<Search />}
        label={translate("chat.find")}
        hint={translate("chat.findShortcut", { keys: shortcutLabel("find-conversation") ?? "" })}
        pressed={isFindOpen}
        // Keep the focus off this button. Otherwise, a space in the user's next words would reopen the find bar.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onFind}
      />
      <div className="contents @max-[40rem]:hidden">
        <BotShareMenu {...tools} />
      </div>
      <ThreadControls bot={bot} threadKey={threadKey} />
    </>
  );
}

type ThreadControlsProps = Pick<ThreadToolsProps, "bot" | "threadKey">;

// These controls never read the bot's messages, so they skip the render that each streamed word causes.
const ThreadCost = memo(UsageChip, (one, other) =>
  isShallowEqual(withoutMessages(one.bot), withoutMessages(other.bot)),
);
const ThreadControls = memo(
  function ThreadControls({ bot, threadKey }: ThreadControlsProps) {
    const dispatch = useDispatch();
    const isComputerOpen = useAppStore(({ computerOpen }) => computerOpen);
    return (
      <>
        <div className="contents @max-[40rem]:hidden">
          <BotThreadSwitcher bot={bot} />
        </div>
        {!isRemoteClient() && <ModelPicker key={threadKey} bot={bot} threadId={bot.threadId} />}
        {!isRemoteClient() && <FaceToFaceButton bot={bot} />}
        {!isRemoteClient() && (
          <MeetingCaptureButton botId={bot.id} threadId={bot.threadId} idleClassName="@max-3xl:hidden" />
        )}
        <IconButton
          data-tour="computer"
          icon={<Monitor />}
          label={translate("chat.computer")}
          pressed={isComputerOpen}
          // Keep the focus in the message box. If the user goes on typing there, a space must not press this button.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => dispatch({ type: "toggleComputer" })}
        />
      </>
    );
  },
  (one, other) =>
    one.threadKey === other.threadKey && isShallowEqual(withoutMessages(one.bot), withoutMessages(other.bot)),
);

function withoutMessages({ messages: _messages, activeLeafId: _activeLeafId, ...rest }: Bot) {
  return rest;
}
