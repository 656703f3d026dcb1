import { Ellipsis } from "lucide-react";
import { Suspense, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { IconButton } from "@/ui";
import type { ThreadToolsProps } from "./thread-tools-props";

const PhoneChatSheet = lazy(() =>
  import("./phone-chat-sheet").then(({ PhoneChatSheet }) => ({ default: PhoneChatSheet })),
);

/** The phone layout's "More" button, which replaces the header's controls. */
export function PhoneChatMenu(tools: ThreadToolsProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <IconButton
        icon={<Ellipsis />}
        label={translate("phone.more")}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
      />
      {isOpen && (
        <Suspense>
          <PhoneChatSheet {...tools} onClose={() => setOpen(false)} />
        </Suspense>
      )}
    </>
  );
}
