import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "Що потребує вашої згоди",
  "approvalRules.subtitle":
    "Виберіть для кожного виду дій. «Типово» відповідає рівню погодження; у режимі «Авто» {name} усе одно питає вас, перш ніж щось надіслати чи видалити.",
  "approvalRules.defaultHint": "Вирішує рівень погодження: {choice}",
  "approvalRules.default": "Типово · {choice}",
  "approvalRules.choice.ask": "Питати",
  "approvalRules.choice.allow": "Дозволяти",
  "approvalRules.choice.block": "Блокувати",
  "approvalRules.kind.send": "Надсилати або публікувати",
  "approvalRules.kind.delete": "Видаляти",
  "approvalRules.kind.edit": "Змінювати файли",
  "approvalRules.kind.run": "Виконувати команди",
  "approvalRules.kind.web": "Виходити в інтернет",
  "approvalRules.kind.computer": "Використовувати цей ПК",
  "approvalRules.kind.self": "Змінювати власні налаштування",
  "approvalRules.kind.other": "Усе інше",
  "approvalRules.kind.send.detail": "Листи, повідомлення, дописи, запрошення",
  "approvalRules.kind.delete.detail": "Видалення файлів, записів або повідомлень",
  "approvalRules.kind.edit.detail": "Запис і редагування файлів на його комп’ютері",
  "approvalRules.kind.run.detail": "Програми та скрипти на його комп’ютері",
  "approvalRules.kind.web.detail": "Завантаження сторінок і пошук",
  "approvalRules.kind.computer.detail": "Ваші власні екран, файли та застосунки",
  "approvalRules.kind.self.detail": "Його рутини, навички, профіль і модель",
  "approvalRules.kind.other.detail": "Усе, що не підпадає під жоден із цих видів",
} satisfies MessageTable;
