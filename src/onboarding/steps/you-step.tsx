import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { type AboutYou, focusLabel, offeredFocus } from "@/lib/onboarding/about-you";
import { Field, IconButton, TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { OnboardingPrimaryButton, OnboardingSecondaryButton, staggerStyle } from "@/ui/onboarding-controls";
import { onEnter } from "./on-enter";
import type { StepProps } from "./step-props";

interface YouStepProps extends StepProps {
  readonly botName: string | undefined;
  readonly about: AboutYou;
  readonly onChange: (about: AboutYou) => void;
}

/** Asks about the user. Nothing is saved before the next step. */
export function OnboardingYouStep({ botName, about, onChange, onNext, bump }: YouStepProps) {
  const name = botName || translate("onboarding.learned.yourTeammate");
  return (
    <div className="stagger flex flex-col gap-5">
      <p className="animate-rise text-ink-secondary text-lg" style={staggerStyle(0)}>
        {translate("onboarding.you.intro", { name })}
      </p>
      <div className="grid animate-rise items-end gap-4 md:grid-cols-2" style={staggerStyle(1)}>
        <Field label={translate("onboarding.you.nameLabel", { name })}>
          {(id) => (
            <TextField
              id={id}
              maxLength={60}
              placeholder={translate("onboarding.you.namePlaceholder")}
              value={about.name}
              onChange={({ target }) => onChange({ ...about, name: target.value })}
            />
          )}
        </Field>
        <Field label={translate("onboarding.you.roleLabel")}>
          {(id) => (
            <TextField
              id={id}
              maxLength={120}
              placeholder={translate("onboarding.you.rolePlaceholder")}
              value={about.role}
              onChange={({ target }) => onChange({ ...about, role: target.value })}
            />
          )}
        </Field>
      </div>
      <div className="animate-rise" style={staggerStyle(2)}>
        <FocusAreas
          about={about}
          onChange={(changed) => {
            if (changed.focus.length > about.focus.length) bump("success");
            onChange(changed);
          }}
        />
      </div>
      <div className="animate-rise" style={staggerStyle(3)}>
        <p className="mb-2 font-medium">{translate("onboarding.you.updatesLabel")}</p>
        <div role="radiogroup" aria-label={translate("onboarding.you.updatesAria")} className="flex flex-wrap gap-2">
          {(["short", "detailed"] as const).map((updates) => (
            <ChoiceChip
              key={updates}
              role="radio"
              isChosen={about.updates === updates}
              onClick={() => onChange({ ...about, updates: about.updates === updates ? "" : updates })}
            >
              {translate(updates === "short" ? "onboarding.you.updatesShort" : "onboarding.you.updatesDetailed")}
            </ChoiceChip>
          ))}
        </div>
      </div>
      <div className="flex animate-rise flex-col gap-2" style={staggerStyle(4)}>
        <OnboardingPrimaryButton onClick={onNext}>{translate("onboarding.continue")}</OnboardingPrimaryButton>
        <OnboardingSecondaryButton onClick={onNext}>{translate("onboarding.skip")}</OnboardingSecondaryButton>
      </div>
    </div>
  );
}

type FocusAreasProps = Pick<YouStepProps, "about" | "onChange">;

function FocusAreas({ about, onChange }: FocusAreasProps) {
  const { focus, ownFocus } = about;
  const areas = offeredFocus(about);
  const toggleFocusArea = (area: string) =>
    onChange({ ...about, focus: focus.includes(area) ? focus.filter((other) => other !== area) : [...focus, area] });

  function addOwnArea() {
    const area = ownFocus.trim();
    if (!area || areas.includes(area)) return;
    onChange({ ...about, focus: [...focus, area], ownFocus: "" });
  }

  return (
    <>
      <p className="mb-2 font-medium">{translate("onboarding.you.focusLabel")}</p>
      <fieldset aria-label={translate("onboarding.you.focusAria")} className="flex flex-wrap gap-2">
        {areas.map((area) => (
          <ChoiceChip key={area} isChosen={focus.includes(area)} onClick={() => toggleFocusArea(area)}>
            {focusLabel(area)}
          </ChoiceChip>
        ))}
      </fieldset>
      <div className="mt-3 flex items-center gap-1">
        <TextField
          label={translate("onboarding.you.ownAria")}
          placeholder={translate("onboarding.you.ownPlaceholder")}
          maxLength={80}
          className="min-w-0 flex-1"
          value={ownFocus}
          onChange={({ target }) => onChange({ ...about, ownFocus: target.value })}
          onKeyDown={onEnter(addOwnArea)}
        />
        <IconButton
          size="large"
          icon={<Plus />}
          label={translate("onboarding.you.addOwn")}
          disabled={!ownFocus.trim()}
          onClick={addOwnArea}
        />
      </div>
    </>
  );
}

interface ChoiceChipProps {
  /** Use "radio" in a radio group. */
  readonly role?: "radio";
  readonly isChosen: boolean;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

function ChoiceChip({ role, isChosen, onClick, children }: ChoiceChipProps) {
  return (
    <button
      type="button"
      {...(role ? { role, "aria-checked": isChosen } : { "aria-pressed": isChosen })}
      className={classNames(
        "min-h-control wrap-anywhere rounded-full px-3 py-1 text-start transition-colors",
        isChosen
          ? "bg-accent-tint text-accent-text inset-ring inset-ring-accent-border"
          : "bg-raised text-ink-secondary hover:bg-raised-hover hover:text-ink",
      )}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
