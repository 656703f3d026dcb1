import type { MessageTable } from "../en";

export const onboarding = {
  "onboarding.welcome": "Вітаємо в {app}",
  "onboarding.intro": "Боти, які виконують справжню роботу на власному комп’ютері. Як вашим ботам до вас звертатися?",
  "onboarding.name": "Ваше ім’я",
  "onboarding.continue": "Продовжити",
  "onboarding.maybeLater": "Можливо, пізніше",
  "onboarding.skip": "Поки пропустити",
  "onboarding.skipTour": "Пропустити огляд",
  "onboarding.back": "Назад",
  "onboarding.progress": "Крок {current} з {total}",
  "onboarding.dialog": "Вітальний огляд",
  "onboarding.profile.error": "Не вдалося зберегти ваші дані. Спробуйте ще раз або виберіть «Можливо, пізніше».",
  "onboarding.engines.error": "Не вдалося перевірити ваші AI-підключення. Спробуйте ще раз.",
  "onboarding.engines.title": "Ваші рушії",
  "onboarding.engines.intro":
    "Боти працюють на AI-інструментах, встановлених на цьому комп’ютері, — ось що ми знайшли.",
  "onboarding.engines.ready": "Готово",
  "onboarding.engines.needsSetup": "Потрібне налаштування",
  "onboarding.engines.readyCount": "Готово: {count}",
  "onboarding.engines.setupCount": "Потрібно налаштувати: {count}",
  "onboarding.engines.allReady": "Усе готово. Ваші боти можуть починати просто зараз.",
  "onboarding.tour.error": "Не вдалося зберегти ваш поступ. Спробуйте ще раз або пропустіть огляд.",
  "onboarding.tour.progress": "Крок {current} з {total}",
  "onboarding.tour.skip": "Пропустити огляд",
  "onboarding.tour.finish": "Завершити",
  "onboarding.tour.next": "Далі",
  "onboarding.tour.composer":
    "Тут ви спілкуєтеся зі своїми ботами. Введіть будь-що й натисніть Enter. Кожен чат — це справжній агент на своєму власному комп’ютері.",
  "onboarding.tour.composerTouch":
    "Тут ви спілкуєтеся зі своїми ботами. Введіть будь-що й торкніться стрілки. Кожен чат — це справжній агент на своєму власному комп’ютері.",
  "onboarding.tour.model":
    "Кожен бот має власний мозок. Цей чіп показує модель; натисніть його, щоб змінити її навіть посеред розмови.",
  "onboarding.tour.computer":
    "Боти мають руки. Ця кнопка відкриває панель комп’ютера, де можна спостерігати за роботою бота. Відкриймо її.",
  "onboarding.tour.computer-browser":
    "Робочий простір бота. Тут можна перемикатися між його робочим столом і власним браузером; у браузері він читає сторінки та заповнює для вас форми.",
  "onboarding.tour.tools": "Меню інструментів. У ньому — Підключені застосунки та Автоматизації. Відкриймо його.",
  "onboarding.tour.apps": "Підключені застосунки. Gmail, Slack, GitHub, Notion і сотні інших. Погляньмо на них.",
  "onboarding.tour.apps-panel":
    "Маркетплейс. Увійдіть у застосунок один раз, і ваш бот зможе користуватися ним як інструментом. Закриймо його й рушаймо далі.",
  "onboarding.tour.automations":
    "Автоматизації. Боти, які запускаються за розкладом або за викликом вебхука. Відкриймо їх.",
  "onboarding.tour.automations-page":
    "Календар. Перетягніть бота на потрібний час, і він запуститься сам, а результат з’явиться в його чаті. «Далі» поверне вас до чату.",
  "onboarding.tour.done":
    "Це весь огляд, і ви знову в чаті. Телефон, термінал і все інше — у Налаштуваннях. Повторити огляд можна будь-коли: Налаштування → Загальні.",
  "onboarding.perms.title": "Дозволи",
  "onboarding.perms.intro": "Необов’язкові й використовуються, лише коли вам потрібна ця функція.",
  "onboarding.perms.mic": "Мікрофон і мовлення",
  "onboarding.perms.micDetail": "Голосове диктування в поле повідомлення.",
  "onboarding.perms.openSettings": "Відкрити налаштування",
  "onboarding.perms.enable": "Увімкнути",
  "onboarding.reel.next": "Далі",
  "onboarding.reel.title": "Що вміють ваші боти",
  "onboarding.reel.scenes": "Сцени",
  "onboarding.card.custom": "Або введіть власну відповідь…",
  "onboarding.spot.gotIt": "Зрозуміло",
  "onboarding.spot.composer":
    "Тут ви спілкуєтеся зі своїми ботами. ⌘K знаходить будь-якого бота, групу чи повідомлення.",
  "onboarding.spot.model":
    "Цей бот працює на рушії, показаному тут. Його модель можна змінити будь-коли, навіть посеред розмови.",
  "onboarding.spot.approval":
    "Команди оболонки та зміни файлів з’являються у вигляді таких карток. Дозвольте або відмовте. Нічого ризикованого не виконається без вас.",
  "onboarding.spot.connector":
    "Коли боту потрібен застосунок, який ви ще не підключили, він попросить про це тут. Увійдіть один раз у браузері, і бот зможе ним користуватися.",
  "onboarding.phone.title": "Ваш телефон",
  "onboarding.phone.intro":
    "Orvane Mobile переносить ваших агентів, розмови та погодження на телефон або планшет. Завантажте його зараз або пізніше — з меню внизу бічної панелі.",
  "onboarding.phone.android": "Android · Google Play",
  "onboarding.phone.ios": "iPhone та iPad · бета-версія в TestFlight",
  "onboarding.phone.continue": "Продовжити",
  "onboarding.phone.skip": "Поки пропустити",
  "onboarding.reel.agents.title": "Кожен чат — справжній агент",
  "onboarding.reel.agents.body":
    "Кожен бот у бічній панелі працює на своєму власному комп’ютері та має свою модель, пам’ять і характер. Спілкуйтеся з ними, як зі своїми контактами.",
  "onboarding.reel.hands.title": "Вони мають руки",
  "onboarding.reel.hands.body":
    "Кожен бот може отримати комп’ютер, підключені застосунки та голос. Відкрийте панель комп’ютера й спостерігайте за роботою або візьміть керування на себе.",
  "onboarding.reel.apps.title": "Підключені застосунки",
  "onboarding.reel.apps.body":
    "Gmail, Slack, GitHub, Notion і сотні інших. Увійдіть один раз, і ваш бот зможе користуватися ними як інструментами. Якщо боту потрібен ще не підключений застосунок, він попросить про це просто в чаті.",
  "onboarding.reel.channels.title": "Зберіть ботів у групу",
  "onboarding.reel.channels.body":
    "У групі спілкуються кілька ботів і ви. Згадайте когось через @, щоб вибрати, хто відповість. Тримайте роботу, особисте й кожен проєкт окремо.",
  "onboarding.reel.automations.title": "Налаштуйте й забудьте",
  "onboarding.reel.automations.body":
    "Перетягніть бота на календар, і він запускатиметься сам. Дайте зовнішньому застосунку адресу вебхука, і бот прокидатиметься за його викликом.",
  "onboarding.reel.terminal.title": "Керуйте й з термінала",
  "onboarding.reel.terminal.body":
    "Ті самі боти, розмови та рутини є у вебзастосунку — продовжуйте на будь-якому пристрої.",
  "onboarding.bot.title": "Знайомтеся: ваш помічник",
  "onboarding.you.title": "Знайомство з вами",
  "onboarding.learned.title": "Що я дізнався",
  "onboarding.bot.intro":
    "Дайте йому ім’я, колір і одну настанову, про яку він має завжди пам’ятати. Усе це можна потім змінити в його налаштуваннях.",
  "onboarding.bot.name": "Ім’я бота",
  "onboarding.bot.color": "Колір",
  "onboarding.bot.colorAria": "Колір: {color}",
  "onboarding.bot.soul": "Одна постійна настанова",
  "onboarding.bot.soulPlaceholder": "Відповідайте коротко й показуйте хід роботи.",
  "onboarding.bot.finish": "Завершити",
  "onboarding.bot.saving": "Збереження…",
  "onboarding.bot.error":
    "Не вдалося зберегти бота. Усе одно завершіть, а бота відредагуйте пізніше в його налаштуваннях.",
  "onboarding.bot.finishAnyway": "Усе одно завершити",
  "onboarding.you.intro":
    "{name} хоче трохи дізнатися про вас, щоб перша ж робота для вас вийшла як слід. Відповідайте на що забажаєте.",
  "onboarding.you.nameLabel": "Як {name} має до вас звертатися?",
  "onboarding.you.namePlaceholder": "Ваше ім’я",
  "onboarding.you.roleLabel": "Чим ви займаєтеся?",
  "onboarding.you.rolePlaceholder": "напр. маю невелику пекарню",
  "onboarding.you.focusLabel": "З чим допомогти насамперед?",
  "onboarding.you.focusAria": "З чим допомогти насамперед",
  "onboarding.you.ownPlaceholder": "Щось інше…",
  "onboarding.you.ownAria": "Щось інше, з чим допомогти",
  "onboarding.you.addOwn": "Додати",
  "onboarding.you.updatesLabel": "Які звіти вам до вподоби?",
  "onboarding.you.updatesAria": "Які звіти вам до вподоби",
  "onboarding.you.updatesShort": "Короткі й по суті",
  "onboarding.you.updatesDetailed": "З усіма подробицями",
  "onboarding.learned.yourTeammate": "Ваш напарник",
  "onboarding.learned.heard": "Ось що мені тепер відомо про вас. Викресліть усе, що не так, — решту я запам’ятаю.",
  "onboarding.learned.nothing":
    "Нічого страшного — дізнаюся про все в роботі. Ви можете будь-коли розповісти про себе, просто скажіть «запам’ятайте, що…»",
  "onboarding.learned.listAria": "Що мені тепер відомо",
  "onboarding.learned.forgetAria": "Забути: {line}",
  "onboarding.learned.forget": "Забути це",
  "onboarding.learned.saved": "Збережено в інструкціях {name}. Їх можна будь-коли змінити в профілі.",
  "onboarding.learned.failed":
    "Не вдалося зберегти. Спробуйте ще раз або завершіть і розкажіть про це в чаті з {name}.",
  "onboarding.learned.saving": "Збереження…",
  "onboarding.learned.looksRight": "Усе правильно — почнімо",
  "onboarding.learned.letsGo": "Почнімо",
  "onboarding.learned.finishAnyway": "Усе одно завершити",
  "onboarding.focus.email": "Пошта й вхідні листи",
  "onboarding.focus.research": "Дослідження",
  "onboarding.focus.calendar": "Календар і зустрічі",
  "onboarding.focus.writing": "Тексти",
  "onboarding.focus.coding": "Програмування",
  "onboarding.focus.data": "Таблиці й дані",
  "onboarding.focus.social": "Соцмережі",
  "onboarding.focus.errands": "Справи й покупки",
  "onboarding.learned.name": "Я зватиму вас {name}.",
  "onboarding.learned.role": "Ваша робота: {role}.",
  "onboarding.learned.focus": "Насамперед: {areas}.",
  "onboarding.learned.short": "Вам подобаються короткі звіти по суті.",
  "onboarding.learned.detailed": "Вам подобаються звіти з усіма подробицями.",
  "onboarding.learned.starter": "Почнімо з цього: {area}. Ось що мені потрібно:",
} satisfies MessageTable;
