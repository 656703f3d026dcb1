import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "Власник",
  "teamMembers.role.admin": "Адміністратор",
  "teamMembers.role.member": "Учасник",
  "teamMembers.loading": "Завантаження вашої команди…",
  "teamMembers.yourTeam": "Ваша команда",
  "teamMembers.intro":
    "Усі тут користуються ботами цього облікового запису Orvane, зокрема їхньою пам’яттю та підключеними до них застосунками, і мають спільну оплату.",
  "teamMembers.canManage": "Ви можете запрошувати людей і змінювати ролі.",
  "teamMembers.cannotManage": "Ваша роль — {role}; командою керує власник або адміністратор.",
  "teamMembers.emailAria": "Електронна адреса для запрошення",
  "teamMembers.roleAria": "Роль",
  "teamMembers.invite": "Запросити",
  "teamMembers.members": "Учасники · {count}",
  "teamMembers.unknown": "Невідомо",
  "teamMembers.joined": "У команді з {date}",
  "teamMembers.memberFallback": "учасник",
  "teamMembers.roleFor": "Роль для {email}",
  "teamMembers.removeAria": "Вилучити {email}",
  "teamMembers.removeHint": "Вилучити з команди",
  "teamMembers.thisPerson": "цю людину",
  "teamMembers.removeConfirm":
    "Вилучити {email} з команди? Доступ до її ботів буде втрачено. Рутини й вебхуки цієї особи буде призупинено. Боти більше не зможуть користуватися обліковими записами застосунків, які підключила ця особа.",
  "teamMembers.renewTitle": "Оновити адреси вебхуків?",
  "teamMembers.renewBody":
    "Ця людина може знати адреси вебхуків команди. Нові адреси замінять їх одразу, тому вкажіть їх у кожній інтеграції.",
  "teamMembers.renewConfirm": "Оновити адреси",
  "teamMembers.invited": "Запрошення надіслано · ще не в команді",
  "teamMembers.expires": "{role} · діє до {date}",
  "teamMembers.resendHint": "Надіслати запрошення ще раз",
  "teamMembers.resendAria": "Надіслати ще раз на {email}",
  "teamMembers.cancelHint": "Скасувати запрошення",
  "teamMembers.cancelAria": "Скасувати запрошення для {email}",
} satisfies MessageTable;
