import { translate } from "@/lib/language/translate";
import { type MascotLook, setMascotEyes, setMascotLook, useMascotEyes, useMascotLook } from "@/mascot/appearance";
import { Mascot } from "@/mascot/mascot";
import { useAppStore } from "@/store";
import { SegmentedControl } from "@/ui";

const SAMPLE = { id: "sample", color: "green", mascotBody: undefined, mascotProp: undefined };

export function MascotStylePicker() {
  const lookOption = (value: MascotLook, name: string) => ({
    value,
    label: (
      <>
        <MascotSamples look={value} />
        {name}
      </>
    ),
  });
  return (
    <SegmentedControl
      variant="tiles"
      label={translate("settings.mascotStyle.title")}
      options={[
        lookOption("flat", translate("settings.mascotStyle.classic")),
        lookOption("plush", translate("settings.mascotStyle.plush")),
      ]}
      value={useMascotLook()}
      onChange={setMascotLook}
    />
  );
}

function MascotSamples({ look }: { readonly look: MascotLook }) {
  const bots = useAppStore(({ bots }) => bots);
  return (
    <span className="flex -space-x-2">
      {(bots.length > 0 ? bots.slice(0, 3) : [SAMPLE]).map(({ id, color, mascotBody, mascotProp }) => (
        <Mascot
          key={id}
          look={look}
          seed={id}
          color={color}
          bodyId={mascotBody}
          prop={mascotProp}
          state="happy"
          size={40}
          animated={false}
          trackPointer={false}
        />
      ))}
    </span>
  );
}

/** The picker for the mascot's eyes, which only plush mascots have. */
export function MascotEyesPicker() {
  const eyes = useMascotEyes();
  const label = translate("settings.mascotEyes.title");
  if (useMascotLook() !== "plush") return null;
  return (
    <div className="mt-3 flex items-center justify-between gap-6">
      <span className="font-medium">{label}</span>
      <SegmentedControl
        label={label}
        options={(["glossy", "simple"] as const).map((value) => ({
          value,
          label: translate(`settings.mascotEyes.${value}`),
        }))}
        value={eyes}
        onChange={setMascotEyes}
      />
    </div>
  );
}
