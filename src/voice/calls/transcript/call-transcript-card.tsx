import type { CallTranscript } from "@shared/voice/call-transcript";
import { ChevronRight, Copy, Phone } from "lucide-react";
import { useId, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { haptic } from "@/lib/phone/haptic";
import { BottomSheet, Button, useCopy } from "@/ui";
import { classNames } from "@/ui/class-names";
import { requestLiveCall } from "../request-live-call";
import { isCallImageAllowed } from "./call-images";
import { CallTranscriptLines } from "./call-transcript-lines";

const THUMBNAILS = 4;
const COPIED_MS = 1600;

export interface CallTranscriptCardProps {
  readonly call: CallTranscript;
  /** The bot to call again. */
  readonly botId?: string | undefined;
  /** The complete text of the message, as it was sent. */
  readonly text: string;
}

/**
 * The transcript of a live call, as a card in the thread. It shows the last words and expands to the whole transcript,
 * on the phone in a sheet.
 */
export function CallTranscriptCard({ call, botId, text }: CallTranscriptCardProps) {
  const [isOpen, setOpen] = useState(false);
  const isPhone = useIsPhoneLayout();
  const linesId = useId();
  const { agentName: name, minutes, lines } = call;
  const header = translate("liveCall.header", { name, minutes });
  const isUnfolded = isOpen && !isPhone;

  function toggle() {
    if (isPhone) haptic();
    setOpen(!isOpen);
  }
  return (
    <section className="w-full min-w-0 rounded-lg bg-card inset-ring inset-ring-hairline">
      <button
        type="button"
        title={translate(isOpen ? "liveCall.close" : "liveCall.open")}
        aria-expanded={isOpen}
        aria-controls={isUnfolded ? linesId : undefined}
        className="flex w-full items-center gap-2.5 rounded-lg p-3 text-start"
        onClick={toggle}
      >
        <Phone className="flex-none text-ink-secondary" />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{header}</span>
          <span className="block text-ink-secondary text-sm">
            {lines.length === 1 ? translate("chat.code.line") : translate("liveCall.summary", { lines: lines.length })}
          </span>
        </span>
        <ChevronRight
          className={classNames("size-3.5 flex-none transition-transform duration-fold", isUnfolded && "rotate-90")}
        />
      </button>
      {isUnfolded ? (
        <div id={linesId} className="border-t px-3 py-3">
          <CallTranscriptLines call={call} />
        </div>
      ) : (
        <Preview call={call} onOpen={toggle} />
      )}
      <BottomSheet open={isOpen && isPhone} title={header} onClose={() => setOpen(false)}>
        <div className="px-3 pb-3">
          <CallTranscriptLines call={call} />
          <SheetActions botId={botId} text={text} onClose={() => setOpen(false)} />
        </div>
      </BottomSheet>
    </section>
  );
}

function Preview({ call: { lines }, onOpen }: { readonly call: CallTranscript; readonly onOpen: () => void }) {
  const last = lines.findLast(({ tool, text }) => !tool && text);
  const images = [...new Set(lines.flatMap((line) => line.images))].filter(isCallImageAllowed).slice(0, THUMBNAILS);
  if (!last && images.length === 0) return null;
  return (
    <button
      type="button"
      title={translate("liveCall.open")}
      className="flex w-full flex-col gap-2 rounded-lg px-3 pb-3 text-start"
      onClick={onOpen}
    >
      {last && (
        <span className="wrap-anywhere line-clamp-2 text-ink-secondary">
          {last.you ? translate("liveCall.you") : last.speaker}: {last.text}
        </span>
      )}
      {images.length > 0 && (
        <span className="flex gap-1.5">
          {images.map((url) => (
            <img key={url} src={url} alt="" loading="lazy" className="size-12 rounded-sm object-cover" />
          ))}
        </span>
      )}
    </button>
  );
}

interface SheetActionsProps extends Omit<CallTranscriptCardProps, "call"> {
  readonly onClose: () => void;
}

function SheetActions({ botId, text, onClose }: SheetActionsProps) {
  const { isCopied, copy } = useCopy(COPIED_MS);
  return (
    <div className="mt-4 flex gap-2">
      {botId && (
        <Button
          variant="accent"
          size="large"
          icon={<Phone />}
          className="flex-1"
          onClick={() => {
            onClose();
            haptic();
            requestLiveCall(botId);
          }}
        >
          {translate("liveCall.callAgain")}
        </Button>
      )}
      <Button size="large" icon={<Copy />} className="flex-1" onClick={() => void copy(text)}>
        {translate(isCopied ? "liveCall.copied" : "liveCall.copy")}
      </Button>
    </div>
  );
}
