import type { MessageTable } from "../en";

export const engines = {
  "engines.cloud": "Хмара",
  "engines.local": "Локально",
  "engines.selectBinary": "Виберіть знайдений виконуваний файл…",
  "engines.manualPath": "Ввести шлях вручну…",
  "engines.detectedAria": "{name}: знайдений CLI",
  "engines.customAria": "{name}: власний шлях до CLI",
  "engines.testFailed": "Перевірка не вдалася — {message} Усе одно зареєструвати цей шлях?",
  "engines.testPassed": "Перевірку пройдено — {version}",
  "engines.editPath": "Змінити шлях",
  "engines.saveAnyway": "Усе одно зберегти",
  "engines.updateClaude": "Оновити Claude",
  "engines.updating": "Оновлення…",
  "engines.reset": "Скинути",
  "engines.resetting": "Скидання…",
  "engines.setCli": "Задати CLI…",
  "engines.claudeUpdated": "Claude оновлено — {version}",
  "engines.none": "Рушіїв CLI поки не знайдено.",
  "engines.footer":
    "«Задати CLI» спрямовує рушій на певний виконуваний файл — збірку потрібної версії, скрипт-обгортку або абсолютний шлях. Зміни зберігаються лише тоді, коли вибраний рушій нічого не виконує. Інші рушії працюють далі.",
  "engines.account.add": "Додати обліковий запис Claude",
  "engines.account.name": "Назва облікового запису",
  "engines.account.namePlaceholder": "Особистий або Робочий",
  "engines.account.advanced": "Додатково",
  "engines.account.configDir": "Каталог конфігурації Claude",
  "engines.account.configDirPlaceholder": "Автоматичний приватний каталог",
  "engines.account.defaultDir": "Звичайна конфігурація Claude",
  "engines.account.configDirHint":
    "Щоб скористатися наявним входом Claude, зокрема з T3, вкажіть абсолютний шлях на комп’ютері, де працює Orvane Zoravar. Якщо під час додавання облікового запису лишити поле порожнім, буде створено окремий приватний каталог.",
  "engines.account.changeDirHint":
    "Каталог не можна змінити, поки цей обліковий запис використовують боти або історія розмов. Щоб перейти на інший, додайте ще один обліковий запис і виберіть його для бота. Наявні облікові дані ніколи не переміщуються й не видаляються.",
  "engines.account.addHint":
    "Коли ви додаєте обліковий запис, зберігається його конфігурація, а не виконаний вхід. Далі увійдіть через Claude CLI, а потім виберіть цей обліковий запис у списку моделей кожного бота.",
  "engines.account.connected": "Claude підключено",
  "engines.account.unknown": "Стан облікового запису невідомий",
  "engines.account.apiKey": "ключ API робочого простору",
  "engines.account.default": "Типовий обліковий запис",
  "engines.account.check": "Перевірити обліковий запис",
  "engines.account.manage": "Керувати обліковим записом і входом",
  "engines.account.signInHint":
    "Виконайте саме цю команду в терміналі на комп’ютері, де працює Orvane Zoravar, завершіть вхід у Claude CLI, а потім натисніть «Перевірити обліковий запис». Якщо ви переглядаєте Orvane Zoravar віддалено, виконайте її на сервері, а не на цьому пристрої.",
  "engines.account.powershell": "Для цієї команди скористайтеся PowerShell.",
  "engines.account.remove": "Вилучити обліковий запис",
  "engines.account.removeTitle": "Вилучити {name}?",
  "engines.account.removeHint":
    "Обліковий запис буде вилучено лише з Orvane Zoravar. Його дані для входу й файли залишаться на диску; вихід із Claude не виконується.",
  "engines.account.assigned":
    "Перш ніж вилучити цей обліковий запис, виберіть інший рушій для кожного бота, який ним користується.",
  "engines.account.signOut": "Вийти з Claude",
  "engines.account.signingOut": "Вихід…",
  "engines.account.signOutTitle": "Вийти з {name} на цьому сервері?",
  "engines.account.signOutHint":
    "Вхід у Claude, збережений на сервері для цього облікового запису, буде видалено. Перш ніж змінювати обліковий запис, зупиніть запущені завдання Claude. Після цього людина з правами власника зможе підключити іншу підписку Claude.",
  "engines.account.signOutAssigned":
    "Ботів, які користуються цим обліковим записом: {count}. Вихід не скасовує запущених завдань; для нових потрібне робоче підключення Claude.",
  "engines.library.custom": "Підключіть власну модель",
  "engines.library.manage": "Керувати",
  "engines.library.setup": "Налаштувати",
  "engines.library.count": "Рушіїв: {count}",
  "engines.library.countOne": "1 рушій",
  "engines.library.refresh": "Перевірити ще раз",
  "engines.library.advanced": "Шлях до CLI та оновлення",
  "engines.library.later": "Налаштувати пізніше",
  "engines.library.intro":
    "Підключіть AI-інструменти, на яких працюють ваші боти. Облікові записи, налаштування й оновлення — усе в одному місці.",
  "engines.icon.label": "Значок постачальника",
  "engines.icon.selectAria": "Значок постачальника для {name}",
  "engines.icon.default": "Стандартний значок",
  "engines.icon.custom": "Власне зображення",
  "engines.icon.saving": "Збереження значка постачальника",
  "engines.icon.reset": "Скинути",
  "engines.icon.help":
    "Виберіть постачальника або вивантажте квадратне зображення PNG, JPEG чи WebP розміром до 128 КБ. Це змінить лише цей екземпляр рушія.",
  "engines.icon.uploadAria": "Вивантажити власний значок постачальника для {name}",
  "engines.icon.decodeError": "Orvane Zoravar не вдалося розпізнати це зображення.",
  "engines.icon.formatError": "Вивантажте зображення PNG, JPEG або WebP.",
  "engines.icon.sizeError": "Значок постачальника має займати не більше 128 КБ.",
  "engines.icon.invalidError":
    "Вивантажте неушкоджене зображення PNG, JPEG або WebP розміром до 128 КБ і {dimension} × {dimension} пікселів.",
  "engines.icon.dimensionError": "Значок постачальника має бути не більшим за {dimension} × {dimension} пікселів.",
} satisfies MessageTable;
