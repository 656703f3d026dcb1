import { MASCOT_BODIES } from "@/mascot/bodies";
import { MASCOT_COLORS } from "@/mascot/colors";
import { Mascot } from "@/mascot/mascot";
import { MASCOT_MOODS, MASCOT_STATES } from "@/mascot/states";
import { Specimen } from "./specimen";

const COLORS = Object.keys(MASCOT_COLORS);
const BODIES = Object.keys(MASCOT_BODIES);

/** The mascot animated in every state, and every fixed mood on every body shape. */
export function Mascots() {
  return (
    <>
      <Specimen name="MASCOT_STATES">
        <ul className="grid w-full grid-cols-[repeat(auto-fill,minmax(6rem,1fr))] gap-x-2 gap-y-6">
          {MASCOT_STATES.map((state, index) => (
            <li key={state} className="grid justify-items-center gap-2 text-ink-secondary text-sm">
              <Mascot color={colorAt(index)} bodyId={BODIES[index % BODIES.length]} state={state} size={64} />
              {state}
            </li>
          ))}
        </ul>
      </Specimen>
      <Specimen name="MASCOT_MOODS">
        {MASCOT_MOODS.map((mood) => (
          <section key={mood} aria-label={mood} className="flex max-w-full flex-wrap gap-6">
            <div className="grid w-99 max-w-full content-center gap-2">
              <Bodies mood={mood} size={36} />
              <Bodies mood={mood} size={20} />
              <p className="text-ink-secondary text-sm">{mood}</p>
            </div>
            <div className="w-154 max-w-full">
              <Bodies mood={mood} size={120} />
            </div>
          </section>
        ))}
      </Specimen>
    </>
  );
}

function Bodies({ mood, size }: { readonly mood: string; readonly size: number }) {
  return (
    <div className="flex flex-wrap gap-1">
      {BODIES.map((bodyId, index) => (
        <Mascot key={bodyId} color={colorAt(index)} bodyId={bodyId} state={mood} size={size} animated={false} />
      ))}
    </div>
  );
}

function colorAt(index: number): string {
  return COLORS[index % COLORS.length] ?? "";
}
