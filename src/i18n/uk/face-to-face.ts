import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "Поговорити наживо з {name}",
  "faceToFace.button": "Наживо",
  "faceToFace.holdToTalk": "Утримуйте, щоб говорити",
  "faceToFace.interrupt": "Торкніться, щоб перервати мовлення",
  "faceToFace.fallback":
    "Програвач Sonvik поки не дозволено в цьому застосунку, тож цей дзвінок працює без інструментів Sonvik.",
  "faceToFace.muteFailed": "Не вдалося перемкнути мікрофон. Спробуйте ще раз.",
  "faceToFace.talkFailed": "Кнопка розмови не спрацювала. Спробуйте ще раз.",
  "faceToFace.connecting": "Підключення…",
  "faceToFace.notConnected": "Не з’єднано",
  "faceToFace.speaking": "Говорить",
  "faceToFace.listening": "Слухає",
  "faceToFace.youreTalking": "Ви говорите",
  "faceToFace.muted": "Мікрофон вимкнено",
  "faceToFace.saving": "Збереження дзвінка…",
  "faceToFace.end": "Завершити",
  "faceToFace.endHint": "Завершити дзвінок (Esc)",
  "faceToFace.endCall": "Завершити дзвінок",
  "faceToFace.mute": "Вимкнути мікрофон",
  "faceToFace.unmute": "Увімкнути мікрофон",
  "faceToFace.micBlocked":
    "Orvane не може користуватися вашим мікрофоном. Дозвольте його в налаштуваннях конфіденційності комп’ютера, а потім спробуйте ще раз.",
  "faceToFace.micBlockedPhone":
    "Orvane не може користуватися вашим мікрофоном. Увімкніть його в телефоні: Налаштування → Застосунки → Orvane → Дозволи, а потім спробуйте ще раз.",
  "faceToFace.tip":
    "Торкніться, щоб почати голосовий дзвінок. Коли ви покладете слухавку, запис дзвінка з’явиться в цій розмові.",
  "faceToFace.minimize": "Згорнути дзвінок",
  "faceToFace.bar": "Наживо · {time} · {name} — торкніться, щоб повернутися",
  "faceToFace.stop": "Зупинити",
  "faceToFace.tapToMute": "Торкніться, щоб вимкнути мікрофон",
  "faceToFace.onlyOnce": "Лише першого разу. Далі «Наживо» запускається одним дотиком.",
  "faceToFace.retryTitle": "Не вдалося зв’язатися з Orvane",
  "faceToFace.retryBody":
    "Ваш ключ Sonvik у безпеці — просто Orvane не відповідає. Перевірте з’єднання та спробуйте ще раз.",
  "faceToFace.retry": "Спробувати ще раз",
  "faceToFace.connectTitle": "Говоріть наживо з {name}",
  "faceToFace.connectBody":
    "Голосове спілкування наживо працює через Sonvik. Один раз підключіть ключ Sonvik для цього бота, а потім телефонуйте з будь-якої розмови. Коли ви покладете слухавку, стенограма дзвінка з’явиться в розмові.",
} satisfies MessageTable;
