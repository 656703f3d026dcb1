import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { BotAvatarGroup, Button, InitialsAvatar, InitialsBadge, PersonOrBotAvatar, useLongPress } from "@/ui";
import { SAMPLE_BOTS } from "../sample-bots";
import { Specimen, States } from "./specimen";

const [LEDGER, SCOUT] = SAMPLE_BOTS;

export function Faces() {
  return (
    <>
      <Specimen name="BotAvatar">
        <States>
          {SAMPLE_BOTS.map((bot) => (
            <BotAvatar key={bot.name} bot={bot} />
          ))}
        </States>
        <States>
          {["working", "curious", "sad", "sleeping"].map((state) => (
            <BotAvatar key={state} bot={LEDGER} size={28} state={state} />
          ))}
        </States>
      </Specimen>
      <Specimen name="BotAvatarGroup">
        <States>
          {(["compact", "comfortable", "icons", "phone"] as const).flatMap((slot) =>
            [0, 1, 2, 5].map((count) => (
              <BotAvatarGroup key={slot + count} slot={slot} bots={SAMPLE_BOTS.slice(0, count)} />
            )),
          )}
        </States>
      </Specimen>
      <Specimen name="PersonOrBotAvatar">
        <States>
          <PersonOrBotAvatar kind="person" label="mara.lind@home" />
          <PersonOrBotAvatar kind="session" label="ab12" bot={SCOUT} />
          <PersonOrBotAvatar kind="session" label={'ab12 (default) "Cabinet hinges"'} />
        </States>
      </Specimen>
      <Specimen name="InitialsAvatar">
        <States>
          <InitialsAvatar label="Mara Lind" />
          <InitialsAvatar label="" />
          <InitialsAvatar label="mara.lind@home" size={44} />
        </States>
      </Specimen>
      <Specimen name="InitialsBadge">
        <States>
          <InitialsBadge initials="ML" />
          <InitialsBadge initials="ML" size={28} />
        </States>
      </Specimen>
      <Specimen name="useLongPress">
        <LongPressSample />
      </Specimen>
    </>
  );
}

function LongPressSample() {
  const [presses, setPresses] = useState(0);
  const [clicks, setClicks] = useState(0);
  const { consumedClick, handlers } = useLongPress(() => setPresses((count) => count + 1));
  return (
    <States>
      <Button
        {...handlers}
        onClick={() => {
          if (!consumedClick()) setClicks((count) => count + 1);
        }}
      >
        {translate("chat.messageActions")}
      </Button>
      <output className="text-ink-secondary text-sm">
        {presses} long, {clicks} short
      </output>
    </States>
  );
}
