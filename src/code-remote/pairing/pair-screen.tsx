import { IDE_PAIR_LINK_PREFIX, parseIdePairingLink } from "@shared/code-remote/pairing-link";
import { useId, useState } from "react";
import { useAction } from "@/lib/local-api/use-action";
import { haptic } from "@/lib/phone/haptic";
import { Button, ErrorLine, TextArea } from "@/ui";
import { IdeScreenHeader } from "../parts/screen-header";
import { type IdePairingStatus, pairWithIde } from "../relay";

export interface IdePairScreenProps {
  /** The pairing link that opened the app, if any. */
  readonly link?: string;
  readonly onPaired: (pairing: IdePairingStatus) => void;
  readonly onClose: () => void;
}

const STEPS = [
  "In Orvane Code on your computer, open Settings → Phone access and turn it on.",
  "Tap Show code and scan it with this phone's camera, or copy the link and paste it below.",
];

export function IdePairScreen({ link = "", onPaired, onClose }: IdePairScreenProps) {
  const [text, setText] = useState(link);
  const { isRunning, error, run } = useAction<string>({
    title: "This phone was not paired",
    doneNotice: (computer) => ({ text: `This phone is paired with ${computer}` }),
  });
  const hintId = useId();
  const pairing = parseIdePairingLink(text);
  const pair = () =>
    run(async () => {
      const paired = await pairWithIde(text);
      haptic("success");
      onPaired(paired);
      return pairing?.name ?? "your computer";
    });
  return (
    <>
      <IdeScreenHeader title="Orvane Code" subtitle="Your computer's agents, on your phone" onClose={onClose} />
      <div className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto overscroll-contain px-5 pt-5 pb-[max(env(safe-area-inset-bottom),1.25rem)]">
        <ol className="flex flex-col gap-3">
          {STEPS.map((step, index) => (
            <li key={step} className="flex gap-3">
              <span
                aria-hidden="true"
                className="grid size-6 flex-none place-items-center rounded-full bg-raised font-medium text-ink-secondary text-sm"
              >
                {index + 1}
              </span>
              <span className="min-w-0 flex-1">{step}</span>
            </li>
          ))}
        </ol>
        <div>
          <TextArea
            label="Pairing link"
            rows={4}
            className="font-mono text-sm"
            placeholder={`${IDE_PAIR_LINK_PREFIX}?…`}
            autoCapitalize="none"
            autoCorrect="off"
            spellCheck={false}
            aria-describedby={hintId}
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
          {pairing && (
            <p role="status" className="wrap-anywhere mt-2">
              Pair with <b className="font-semibold">{pairing.name}</b>?
            </p>
          )}
          <ErrorLine text={error} />
        </div>
        <Button variant="accent" size="large" disabled={!pairing} busy={isRunning} onClick={pair}>
          {isRunning ? "Pairing…" : "Pair"}
        </Button>
        <p id={hintId} className="text-ink-secondary text-sm">
          The code carries a key only your computer and this phone keep. Orvane relays the encrypted files but cannot
          read them or send commands of its own. Treat the code like a password.
        </p>
      </div>
    </>
  );
}
