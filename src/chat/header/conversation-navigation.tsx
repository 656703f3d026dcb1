import { ChevronLeft } from "lucide-react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { phoneNav } from "@/lib/phone/phone-nav";
import { ThreadHistoryButtons } from "@/threads";
import { IconButton } from "@/ui";

/** The first buttons of a conversation's header: back to the threads on a phone, back and forward on a desktop. */
export function ConversationNavigation() {
  if (useIsPhoneLayout()) {
    return <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openThreads} />;
  }
  return isRemoteClient() ? null : <ThreadHistoryButtons />;
}
