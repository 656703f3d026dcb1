import { trackEvent } from "@/lib/analytics/analytics";
import { type MessageKey, translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { useDispatch } from "@/store";
import { Chip } from "@/ui";

interface QuickSteer {
  readonly id: string;
  readonly label: MessageKey;
  readonly words: MessageKey;
  /** Only for a bot that works on a computer elsewhere. */
  readonly needsScreen?: boolean;
}

const QUICK_STEERS: readonly QuickSteer[] = [
  { id: "screen", label: "steer.screen", words: "steer.screen.say", needsScreen: true },
  { id: "status", label: "steer.status", words: "steer.status.say" },
  { id: "pause", label: "steer.pause", words: "steer.pause.say" },
];

export interface QuickSteersProps {
  readonly botId: string;
  readonly threadId: string;
  readonly hasScreen: boolean;
}

/** What is often said to a bot at work, one press away. */
export function QuickSteers({ botId, threadId, hasScreen }: QuickSteersProps) {
  const dispatch = useDispatch();
  function say({ id, words }: QuickSteer) {
    haptic();
    dispatch({ type: "send", botId, threadId, text: translate(words) });
    trackEvent("message_sent", { quickSteer: id });
  }
  return (
    <div className="flex gap-1.5 overflow-x-auto px-0.5 pb-1.5">
      {QUICK_STEERS.filter(({ needsScreen }) => hasScreen || !needsScreen).map((steer) => (
        <Chip key={steer.id} outlined className="flex-none phone:h-8" onClick={() => say(steer)}>
          {translate(steer.label)}
        </Chip>
      ))}
    </div>
  );
}
