import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "Просити погодження",
  "approvalMode.ask.chip": "Питати",
  "approvalMode.ask.desc": "Просить погодження на команди та зміни файлів",
  "approvalMode.edits.label": "Автоматично приймати зміни файлів",
  "approvalMode.edits.chip": "Зміни",
  "approvalMode.edits.desc": "Автоматично погоджує зміни файлів; інші дії все ще можуть потребувати погодження",
  "approvalMode.auto.label": "Погоджувати за мене",
  "approvalMode.auto.chip": "Авто",
  "approvalMode.auto.desc":
    "Використовує автоматичну перевірку провайдера, щоб погоджувати звичайні дії та питати про інші",
  "approvalMode.full.label": "Повний доступ",
  "approvalMode.full.chip": "Повний доступ",
  "approvalMode.full.desc": "Повний доступ до комп’ютера (підвищений ризик)",
  "approvalMode.custom.label": "Власний (config.toml)",
  "approvalMode.custom.chip": "Власний",
  "approvalMode.custom.desc": "Використовує дозволи, задані в config.toml",
  "approvalMode.antigravity.label": "Авто (повний доступ)",
  "approvalMode.antigravity.desc":
    "Автоматично погоджувати запити інструментів для цього бота, зокрема команди, зміни файлів і дії на комп’ютері. Без автоматичної перевірки.",
  "approvalMode.noNativeReview": "Цей провайдер не має автоматичної перевірки; працює як «Питати»",
  "approvalMode.triggerAria": "{mode} для {provider}",
  "approvalMode.busy": "Зупиніть запит цього бота, перш ніж змінювати рівень погодження",
  "approvalMode.threadTrustedNotice": "Повний доступ діє лише в цій розмові.",
  "approvalMode.menuAria": "Режим погодження для {provider}",
  "approvalMode.question": "Як погоджувати дії {provider}?",
  "approvalMode.learnMore": "Докладніше",
  "approvalMode.customLocalOnly": "Власні дозволи можна змінювати лише у встановленому настільному застосунку",
  "approvalMode.customLocalOnlyDot": "Власні дозволи можна змінювати лише у встановленому настільному застосунку.",
  "approvalMode.antigravityLocalOnly":
    "Режим «Авто (повний доступ)» доступний у настільному застосунку, встановленому на цьому комп’ютері.",
  "approvalMode.trustedLocalOnly":
    "Режими «Повний доступ» і «Власний» доступні у встановленому настільному застосунку.",
  "approvalMode.thisPc": "На цьому ПК бот діє без запитань, якщо в меню папки не ввімкнено «Ask before each action».",
} satisfies MessageTable;
