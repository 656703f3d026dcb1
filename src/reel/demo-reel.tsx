import "./reel.css";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { withViewTransition } from "@/lib/motion/view-transition";
import type { MascotState } from "@/mascot/states";
import { OnboardingPrimaryButton, staggerStyle } from "@/ui/onboarding-controls";
import { StepDots } from "@/ui/step-dots";
import { DEFAULT_REEL_SCENES, REEL_SCENES, type ReelSceneId } from "./reel-scenes";

export interface DemoReelProps {
  /** Called when the user presses the button on the last scene. */
  readonly onNext: () => void;
  /** Receives the state for the mascot next to the reel. */
  readonly setMascot: (state: MascotState) => void;
  readonly scenes?: readonly ReelSceneId[];
}

/** Short animated scenes that show what bots can do. They play one after another; the reel stops after the last one. */
export function DemoReel({ onNext, setMascot, scenes = DEFAULT_REEL_SCENES }: DemoReelProps) {
  const [index, setIndex] = useState(0);
  const [replays, setReplays] = useState(0);
  const id = scenes[index];
  if (!id) return null;
  const Scene = REEL_SCENES[id];
  const isLast = index === scenes.length - 1;

  function showNextScene() {
    if (isLast) return;
    // Compare the index, because a scene may end just after the user has selected another one.
    withViewTransition(() => setIndex((current) => (current === index ? index + 1 : current)));
  }
  function showScene(next: number) {
    withViewTransition(() => {
      setIndex(next);
      setReplays((count) => count + 1);
    });
  }

  return (
    <div className="stagger">
      {/* Narrower in a low window, so that everything below stays in view. */}
      <div className="mx-auto aspect-8/5 min-w-64 max-w-[calc((100dvh-39.5rem)*1.6)] overflow-hidden rounded-lg border bg-app sm:max-w-[calc((100dvh-30rem)*1.6)]">
        <Scene
          key={`${id} ${replays}`}
          playing
          label={translate(`onboarding.reel.${id}.title`)}
          onCue={setMascot}
          onEnded={showNextScene}
        />
      </div>
      {/* Room for the longest text, so that the button does not move between scenes. */}
      <div key={id} className="animate-rise mt-4 min-h-34 sm:min-h-19" style={staggerStyle(1)}>
        <h3 className="font-semibold text-xl">{translate(`onboarding.reel.${id}.title`)}</h3>
        <p className="mt-1 text-pretty text-ink-secondary">{translate(`onboarding.reel.${id}.body`)}</p>
      </div>
      <div className="my-4 flex justify-center">
        <StepDots
          items={scenes.map((scene) => ({ id: scene, label: translate(`onboarding.reel.${scene}.title`) }))}
          index={index}
          label={translate("onboarding.reel.scenes")}
          onSelect={showScene}
        />
      </div>
      <OnboardingPrimaryButton onClick={isLast ? onNext : showNextScene}>
        {translate(isLast ? "onboarding.continue" : "onboarding.reel.next")}
      </OnboardingPrimaryButton>
    </div>
  );
}
