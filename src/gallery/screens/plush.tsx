import { useRef } from "react";
import { ACTIVITY_LOOKS } from "@/mascot/accessories";
import { type MascotEyes, setMascotEyes, useMascotEyes } from "@/mascot/appearance";
import { MASCOT_BODIES, type MascotBodyId, resolveBodyId } from "@/mascot/bodies";
import type { BotActivity } from "@/mascot/bot-activity";
import { MASCOT_COLORS } from "@/mascot/colors";
import type { MascotHandle } from "@/mascot/mascot-handle";
import { ACCESSORY_IDS } from "@/mascot/plush/accessories";
import { PlushMascot, type PlushMascotProps } from "@/mascot/plush/plush-mascot";
import { REACTION_NAMES } from "@/mascot/plush/reactions";
import { MASCOT_STATES } from "@/mascot/states";
import { Button, SegmentedControl } from "@/ui";
import { Specimen, States } from "../specimens/specimen";

const BODIES = Object.keys(MASCOT_BODIES).map(resolveBodyId);
const COLORS = Object.keys(MASCOT_COLORS);
const EYES: readonly MascotEyes[] = ["glossy", "simple"];
const ACTIVITIES = Object.keys(ACTIVITY_LOOKS).filter(isActivity);
const SIZES = [16, 20, 28, 36, 44, 56, 72, 112, 220];

/** Plush mascots: every accessory on every body shape, followed by animated ones. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-325 p-4">
      <Specimen name="Reactions">
        <Reactions />
      </Specimen>
      <Specimen name="Sizes">
        {[false, true].map((isAnimated) => (
          <div key={String(isAnimated)} className="flex flex-wrap items-end gap-3">
            {SIZES.map((size, index) => (
              <Sample key={size} index={index} size={size} prop="beanie" state="happy" animated={isAnimated} />
            ))}
          </div>
        ))}
      </Specimen>
      <Specimen name="Accessories">
        <ul className="grid w-full grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))] gap-y-2">
          {ACCESSORY_IDS.flatMap((prop) =>
            BODIES.map((body, index) => (
              <Labelled key={prop + body} name={`${prop} on ${body}`}>
                <Sample index={index} prop={prop} animated={false} />
              </Labelled>
            )),
          )}
        </ul>
      </Specimen>
      <Specimen name="MASCOT_STATES">
        <ul className="grid w-full grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))] gap-y-2">
          {MASCOT_STATES.map((state, index) => (
            <Labelled key={state} name={state}>
              <Sample index={index} prop="none" state={state} />
            </Labelled>
          ))}
        </ul>
      </Specimen>
      <Specimen name="ACTIVITY_LOOKS">
        <ul className="grid w-full grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))] gap-y-2">
          {ACTIVITIES.map((activity, index) => (
            <Labelled key={activity} name={activity}>
              <Sample index={index} prop="scarf" activity={activity} />
            </Labelled>
          ))}
        </ul>
      </Specimen>
    </main>
  );
}

function Reactions() {
  const mascot = useRef<MascotHandle>(null);
  const eyes = useMascotEyes();
  return (
    <States>
      <Sample index={0} size={160} prop="scarf" ref={mascot} />
      {REACTION_NAMES.map((name) => (
        <Button key={name} onClick={() => mascot.current?.react?.(name)}>
          {name}
        </Button>
      ))}
      <SegmentedControl
        label="Eyes"
        options={EYES.map((value) => ({ value, label: value }))}
        value={eyes}
        onChange={setMascotEyes}
      />
    </States>
  );
}

function Labelled({ name, children }: { readonly name: string; readonly children: React.ReactNode }) {
  return (
    <li className="grid justify-items-center text-center text-ink-secondary text-sm">
      {children}
      {name}
    </li>
  );
}

/** An animated mascot, whose colour and body shape depend on `index`. */
function Sample({ index, ...props }: { readonly index: number } & Partial<PlushMascotProps>) {
  const body: MascotBodyId = BODIES[index % BODIES.length] ?? "cursor";
  return (
    <PlushMascot
      color={COLORS[index % COLORS.length] ?? ""}
      bodyId={body}
      state="idle"
      size={120}
      seed={body}
      trackPointer
      animated
      calm={false}
      {...props}
    />
  );
}

function isActivity(name: string): name is BotActivity {
  return Object.hasOwn(ACTIVITY_LOOKS, name);
}
