import type { PeerMessage } from "@/lib/conversation/peer-message";
import { type MessageKey, translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";

const DELIVERIES: Readonly<Record<PeerMessage["delivery"], MessageKey>> = {
  ask_bot: "chat.peer.asked",
  delegate_bot: "chat.peer.delegated",
  start_thread: "chat.peer.openedThread",
};

/** Names the bot that sent a message, and how it was delivered. */
export function PeerAskBubble({ peer }: { readonly peer: PeerMessage }) {
  const { bots } = useStore().state();
  const sender = bots.find(({ id }) => id === peer.botId) ?? bots.find(({ name }) => name === peer.name);
  return (
    <p className="flex items-center gap-1.5 text-ink-secondary text-sm">
      <BotAvatar bot={sender ?? { name: peer.name, color: "blue" }} size={16} state="happy" label="" />
      <span className="font-medium text-ink">{peer.name}</span>
      <span>· {translate(DELIVERIES[peer.delivery])}</span>
    </p>
  );
}
