import { Cpu, ExternalLink, FileDown, Gauge, Monitor, Search, Zap } from "lucide-react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useAppStore, useDispatch } from "@/store";
import { BottomSheet, ListRow } from "@/ui";
import { ModelPicker } from "../models/model-picker";
import { canViewOnWeb, openThreadOnWeb } from "../sharing/thread-on-web";
import { BotShareMenu } from "./bot-share-menu";
import type { ThreadToolsProps } from "./thread-tools-props";
import { usageLabel } from "./thread-usage";
import { useKick } from "./use-kick";

export function PhoneChatSheet({ onClose, ...tools }: ThreadToolsProps & { readonly onClose: () => void }) {
  const { bot, threadKey, isFindOpen, onFind } = tools;
  const dispatch = useDispatch();
  const isComputerOpen = useAppStore(({ computerOpen }) => computerOpen);
  const kick = useKick(bot);
  const usage = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.usage;
  const closeAndRun = (action: () => void) => () => {
    onClose();
    action();
  };
  return (
    <BottomSheet open title={bot.name} onClose={onClose}>
      <ListRow
        icon={<Monitor />}
        label={translate("chat.computer")}
        active={isComputerOpen}
        onClick={closeAndRun(() => dispatch({ type: "toggleComputer", open: true }))}
      />
      {!isRemoteClient() && (
        <ListRow icon={<Cpu />} label={translate("phone.model")}>
          <ModelPicker key={threadKey} bot={bot} threadId={bot.threadId} inSheet />
        </ListRow>
      )}
      <ListRow icon={<Search />} label={translate("chat.find")} active={isFindOpen} onClick={closeAndRun(onFind)} />
      {canViewOnWeb(bot.threadId) && (
        <ListRow
          icon={<ExternalLink />}
          label={translate("chat.viewOnWeb")}
          onClick={closeAndRun(() => openThreadOnWeb(bot.id, bot.threadId))}
        />
      )}
      <ListRow icon={<FileDown />} label={translate("phone.export")}>
        <BotShareMenu {...tools} />
      </ListRow>
      <ListRow
        icon={<Gauge />}
        label={translate("phone.usage")}
        onClick={closeAndRun(() => dispatch({ type: "toggleSettings", open: true, section: "usage" }))}
      >
        {usage && <span className="fact text-ink-secondary text-sm">{usageLabel(usage, true)}</span>}
      </ListRow>
      <ListRow icon={<Zap />} label={translate("kick.label")} onClick={closeAndRun(kick)} />
    </BottomSheet>
  );
}
