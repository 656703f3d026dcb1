import { trackEvent } from "@/lib/analytics/analytics";
import { type MessageKey, translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { useDispatch } from "@/store";
import { Chip } from "@/ui";

interface QuickSteer {
  readonly id: string;
  readonly label: MessageKey;
  readonly prompt: MessageKey;
  /** Offered only when the bot works on another of the user's computers. */
  readonly needsScreen?: boolean;
}

const STEER_PRESETS: readonly QuickSteer[] = [
  { id: "screen", label: "steer.screen", prompt: "steer.screen.say", needsScreen: true },
  { id: "status", label: "steer.status", prompt: "steer.status.say" },
  { id: "pause", label: "steer.pause", prompt: "steer.pause.say" },
];

export interface QuickSteersProps {
  readonly botId: string;
  readonly threadId: string;
  readonly hasScreen: boolean;
}

/** One-tap preset messages for steering a working bot. */
export function QuickSteers({ botId, threadId, hasScreen }: QuickSteersProps) {
  const dispatch = useDispatch();
  function sendSteer({ id, prompt }: QuickSteer) {
    haptic();
    dispatch({ type: "send", botId, threadId, text: translate(prompt) });
    trackEvent("message_sent", { quickSteer: id });
  }
  return (
    <div className="flex gap-1.5 overflow-x-auto px-0.5 pb-1.5">
      {STEER_PRESETS.filter(({ needsScreen }) => hasScreen || !needsScreen).map((steer) => (
        <Chip key={steer.id} outlined className="flex-none phone:h-8" onClick={() => sendSteer(steer)}>
          {translate(steer.label)}
        </Chip>
      ))}
    </div>
  );
}
