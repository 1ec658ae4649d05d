/**
 * The page's fixed texts in other languages, in the order of `KEYS`: a text ends at a bar or with its line.
 * They come when someone chooses one of these languages.
 */
export const LANGS: Readonly<Record<string, string>> = {
  es: `
    Iniciar sesión | Registrarse | Nombre de usuario | Contraseña | Correo electrónico
    Recordarme (mantener la sesión y guardar el acceso en este dispositivo) | Vincular este dispositivo a mi usuario (bloquea otros nombres aquí)
    Servidor | Entrar en Brimlake → | 📷 Usar código de acceso | 🔑 Llave de acceso | ¿Olvidaste tu contraseña? | CUENTAS GUARDADAS
    Quédate un rato. | Libre. Abierto. Autoalojado. Ultra-HD.
    Buscar o Ctrl+K | Mensaje… | Enviar | Adjuntar archivos | GIF | Emoji | Encuesta
    Ajustes | Perfil | Apariencia | Voz | Atajos | Accesibilidad | Seguridad | CSS propio | Equipo | Administración | Instancias | Acerca de
    Mensajes directos | Amigos | Descubrir | Bots | Misiones | Bandeja de entrada
    Cerrar | Cancelar | Confirmar | Guardar | Eliminar | Editar | Copiar | Unirse | Salir
    MIEMBROS | CANALES | en línea | Cerrar sesión`,
  pt: `
    Entrar | Criar conta | Nome de usuário | Senha | E-mail
    Lembrar de mim (manter a sessão e salvar o login neste dispositivo) | Vincular este dispositivo ao meu usuário (bloqueia outros nomes aqui)
    Servidor | Entrar no Brimlake → | 📷 Usar código de login | 🔑 Chave de acesso | Esqueceu a senha? | CONTAS SALVAS
    Fique um pouco. | Livre. Aberto. Auto-hospedado. Ultra-HD.
    Buscar ou Ctrl+K | Mensagem… | Enviar | Anexar arquivos | GIFs | Emoji | Enquete
    Configurações | Perfil | Aparência | Voz | Atalhos | Acessibilidade | Segurança | CSS personalizado | Equipe | Administração | Instâncias | Sobre
    Mensagens diretas | Amigos | Descobrir | Bots | Missões | Caixa de entrada
    Fechar | Cancelar | Confirmar | Salvar | Excluir | Editar | Copiar | Participar | Sair
    MEMBROS | CANAIS | on-line | Encerrar sessão`,
  de: `
    Anmelden | Registrieren | Benutzername | Passwort | E-Mail
    Angemeldet bleiben (und Anmeldung auf diesem Gerät speichern) | Dieses Gerät an meinen Benutzernamen binden (sperrt andere Namen hier)
    Server | Brimlake betreten → | 📷 Anmeldecode verwenden | 🔑 Passkey | Passwort vergessen? | GESPEICHERTE KONTEN
    Bleib eine Weile. | Frei. Offen. Selbst gehostet. Ultra-HD.
    Suchen oder Strg+K | Nachricht… | Senden | Dateien anhängen | GIFs | Emoji | Umfrage
    Einstellungen | Profil | Darstellung | Sprache | Tastenkürzel | Barrierefreiheit | Sicherheit | Eigenes CSS | Team | Verwaltung | Instanzen | Über
    Direktnachrichten | Freunde | Entdecken | Bots | Aufgaben | Posteingang
    Schließen | Abbrechen | Bestätigen | Speichern | Löschen | Bearbeiten | Kopieren | Beitreten | Verlassen
    MITGLIEDER | KANÄLE | online | Abmelden`,
  fr: `
    Se connecter | S’inscrire | Nom d’utilisateur | Mot de passe | E-mail
    Se souvenir de moi (rester connecté et enregistrer l’accès sur cet appareil) | Lier cet appareil à mon nom d’utilisateur (bloque les autres noms ici)
    Serveur | Entrer dans Brimlake → | 📷 Utiliser un code de connexion | 🔑 Clé d’accès | Mot de passe oublié ? | COMPTES ENREGISTRÉS
    Restez un moment. | Libre. Ouvert. Auto-hébergé. Ultra-HD.
    Rechercher ou Ctrl+K | Message… | Envoyer | Joindre des fichiers | GIF | Émoji | Sondage
    Paramètres | Profil | Apparence | Voix | Raccourcis | Accessibilité | Sécurité | CSS personnalisé | Équipe | Administration | Instances | À propos
    Messages privés | Amis | Découvrir | Bots | Quêtes | Boîte de réception
    Fermer | Annuler | Confirmer | Enregistrer | Supprimer | Modifier | Copier | Rejoindre | Quitter
    MEMBRES | SALONS | en ligne | Se déconnecter`,
  it: `
    Accedi | Registrati | Nome utente | Password | E-mail
    Ricordami (resta connesso e salva l’accesso su questo dispositivo) | Vincola questo dispositivo al mio nome utente (blocca altri nomi qui)
    Server | Entra in Brimlake → | 📷 Usa codice di accesso | 🔑 Passkey | Password dimenticata? | ACCOUNT SALVATI
    Resta un po’. | Libero. Aperto. Self-hosted. Ultra-HD.
    Cerca o Ctrl+K | Messaggio… | Invia | Allega file | GIF | Emoji | Sondaggio
    Impostazioni | Profilo | Aspetto | Voce | Scorciatoie | Accessibilità | Sicurezza | CSS personalizzato | Team | Amministrazione | Istanze | Informazioni
    Messaggi diretti | Amici | Scopri | Bot | Missioni | Posta in arrivo
    Chiudi | Annulla | Conferma | Salva | Elimina | Modifica | Copia | Unisciti | Esci
    MEMBRI | CANALI | online | Disconnetti`,
  nl: `
    Inloggen | Registreren | Gebruikersnaam | Wachtwoord | E-mail
    Onthoud mij (blijf ingelogd en bewaar de login op dit apparaat) | Koppel dit apparaat aan mijn gebruikersnaam (blokkeert andere namen hier)
    Server | Naar Brimlake → | 📷 Inlogcode gebruiken | 🔑 Toegangssleutel | Wachtwoord vergeten? | OPGESLAGEN ACCOUNTS
    Blijf even. | Vrij. Open. Zelf gehost. Ultra-HD.
    Zoeken of Ctrl+K | Bericht… | Versturen | Bestanden toevoegen | GIF’s | Emoji | Peiling
    Instellingen | Profiel | Uiterlijk | Spraak | Sneltoetsen | Toegankelijkheid | Beveiliging | Eigen CSS | Team | Beheer | Instanties | Over
    Privéberichten | Vrienden | Ontdekken | Bots | Opdrachten | Postvak IN
    Sluiten | Annuleren | Bevestigen | Opslaan | Verwijderen | Bewerken | Kopiëren | Deelnemen | Verlaten
    LEDEN | KANALEN | online | Uitloggen`,
  ru: `
    Войти | Регистрация | Имя пользователя | Пароль | Эл. почта
    Запомнить меня (не выходить и сохранить вход на этом устройстве) | Закрепить это устройство за моим именем (другие имена здесь блокируются)
    Сервер | Войти в Brimlake → | 📷 Войти по коду | 🔑 Ключ доступа | Забыли пароль? | СОХРАНЁННЫЕ АККАУНТЫ
    Останьтесь ненадолго. | Свободно. Открыто. На своём сервере. Ultra-HD.
    Поиск или Ctrl+K | Сообщение… | Отправить | Прикрепить файлы | GIF | Эмодзи | Опрос
    Настройки | Профиль | Внешний вид | Голос | Горячие клавиши | Специальные возможности | Безопасность | Свой CSS | Команда | Администрирование | Серверы | О программе
    Личные сообщения | Друзья | Обзор | Боты | Задания | Входящие
    Закрыть | Отмена | Подтвердить | Сохранить | Удалить | Изменить | Копировать | Присоединиться | Покинуть
    УЧАСТНИКИ | КАНАЛЫ | в сети | Выйти`,
  uk: `
    Увійти | Реєстрація | Ім’я користувача | Пароль | Ел. пошта
    Запам’ятати мене (не виходити й зберегти вхід на цьому пристрої) | Закріпити цей пристрій за моїм іменем (інші імена тут блокуються)
    Сервер | Увійти до Brimlake → | 📷 Увійти за кодом | 🔑 Ключ доступу | Забули пароль? | ЗБЕРЕЖЕНІ АКАУНТИ
    Залишіться ненадовго. | Вільно. Відкрито. На власному сервері. Ultra-HD.
    Пошук або Ctrl+K | Повідомлення… | Надіслати | Додати файли | GIF | Емодзі | Опитування
    Налаштування | Профіль | Вигляд | Голос | Гарячі клавіші | Спеціальні можливості | Безпека | Власний CSS | Команда | Адміністрування | Сервери | Про програму
    Особисті повідомлення | Друзі | Огляд | Боти | Завдання | Вхідні
    Закрити | Скасувати | Підтвердити | Зберегти | Видалити | Редагувати | Копіювати | Приєднатися | Вийти звідси
    УЧАСНИКИ | КАНАЛИ | у мережі | Вийти`,
  pl: `
    Zaloguj się | Zarejestruj się | Nazwa użytkownika | Hasło | E-mail
    Zapamiętaj mnie (pozostań zalogowany i zapisz logowanie na tym urządzeniu) | Przypisz to urządzenie do mojej nazwy (blokuje tu inne nazwy)
    Serwer | Wejdź do Brimlake → | 📷 Użyj kodu logowania | 🔑 Klucz dostępu | Nie pamiętasz hasła? | ZAPISANE KONTA
    Zostań na chwilę. | Wolne. Otwarte. Na własnym serwerze. Ultra-HD.
    Szukaj lub Ctrl+K | Wiadomość… | Wyślij | Dołącz pliki | GIF-y | Emoji | Ankieta
    Ustawienia | Profil | Wygląd | Głos | Skróty | Dostępność | Bezpieczeństwo | Własny CSS | Zespół | Administracja | Instancje | O programie
    Wiadomości prywatne | Znajomi | Odkrywaj | Boty | Zadania | Skrzynka odbiorcza
    Zamknij | Anuluj | Potwierdź | Zapisz | Usuń | Edytuj | Kopiuj | Dołącz | Opuść
    CZŁONKOWIE | KANAŁY | online | Wyloguj się`,
  tr: `
    Giriş yap | Kayıt ol | Kullanıcı adı | Parola | E-posta
    Beni hatırla (oturumu açık tut ve girişi bu cihazda kaydet) | Bu cihazı kullanıcı adıma kilitle (burada başka adları engeller)
    Sunucu | Brimlake’e gir → | 📷 Giriş kodu kullan | 🔑 Geçiş anahtarı | Parolanı mı unuttun? | KAYITLI HESAPLAR
    Biraz kal. | Özgür. Açık. Kendi sunucunda. Ultra-HD.
    Ara veya Ctrl+K | Mesaj… | Gönder | Dosya ekle | GIF’ler | Emoji | Anket
    Ayarlar | Profil | Görünüm | Ses | Kısayollar | Erişilebilirlik | Güvenlik | Özel CSS | Ekip | Yönetim | Sunucular | Hakkında
    Özel mesajlar | Arkadaşlar | Keşfet | Botlar | Görevler | Gelen kutusu
    Kapat | İptal | Onayla | Kaydet | Sil | Düzenle | Kopyala | Katıl | Ayrıl
    ÜYELER | KANALLAR | çevrimiçi | Çıkış yap`,
  ar: `
    تسجيل الدخول | إنشاء حساب | اسم المستخدم | كلمة المرور | البريد الإلكتروني
    تذكرني (البقاء متصلاً وحفظ الدخول على هذا الجهاز) | ربط هذا الجهاز باسمي (يمنع الأسماء الأخرى هنا)
    الخادم | ادخل إلى Brimlake ← | 📷 استخدام رمز الدخول | 🔑 مفتاح المرور | نسيت كلمة المرور؟ | الحسابات المحفوظة
    ابقَ قليلاً. | حر. مفتوح. على خادمك. Ultra-HD.
    ابحث أو Ctrl+K | رسالة… | إرسال | إرفاق ملفات | صور GIF | رموز تعبيرية | استطلاع
    الإعدادات | الملف الشخصي | المظهر | الصوت | الاختصارات | إمكانية الوصول | الأمان | CSS مخصص | الفريق | الإدارة | الخوادم | حول
    الرسائل المباشرة | الأصدقاء | استكشاف | البوتات | المهام | الوارد
    إغلاق | إلغاء | تأكيد | حفظ | حذف | تعديل | نسخ | انضمام | مغادرة
    الأعضاء | القنوات | متصل | تسجيل الخروج`,
  hi: `
    लॉग इन करें | पंजीकरण करें | उपयोगकर्ता नाम | पासवर्ड | ईमेल
    मुझे याद रखें (लॉग इन रहें और इस डिवाइस पर लॉगिन सहेजें) | इस डिवाइस को मेरे नाम से जोड़ें (यहाँ दूसरे नाम रोकता है)
    सर्वर | Brimlake में प्रवेश करें → | 📷 लॉगिन कोड इस्तेमाल करें | 🔑 पासकी | पासवर्ड भूल गए? | सहेजे गए खाते
    थोड़ी देर रुकिए। | मुक्त। खुला। अपने सर्वर पर। Ultra-HD।
    खोजें या Ctrl+K | संदेश… | भेजें | फ़ाइलें जोड़ें | GIF | इमोजी | मतदान
    सेटिंग्स | प्रोफ़ाइल | रूप | आवाज़ | शॉर्टकट | सुलभता | सुरक्षा | अपना CSS | टीम | प्रशासन | इंस्टेंस | परिचय
    सीधे संदेश | दोस्त | खोज | बॉट | मिशन | इनबॉक्स
    बंद करें | रद्द करें | पुष्टि करें | सहेजें | हटाएँ | संपादित करें | कॉपी करें | शामिल हों | छोड़ें
    सदस्य | चैनल | ऑनलाइन | लॉग आउट करें`,
  ja: `
    ログイン | 新規登録 | ユーザー名 | パスワード | メールアドレス
    ログイン状態を保持する（この端末にログインを保存） | この端末を自分のユーザー名に固定する（他の名前は使えません）
    サーバー | Brimlakeに入る → | 📷 ログインコードを使う | 🔑 パスキー | パスワードをお忘れですか？ | 保存済みアカウント
    ゆっくりしていってください。 | 自由。オープン。セルフホスト。Ultra-HD。
    検索または Ctrl+K | メッセージ… | 送信 | ファイルを添付 | GIF | 絵文字 | 投票
    設定 | プロフィール | 外観 | 音声 | ショートカット | アクセシビリティ | セキュリティ | カスタムCSS | チーム | 管理 | インスタンス | このアプリについて
    ダイレクトメッセージ | フレンド | 見つける | ボット | クエスト | 受信箱
    閉じる | キャンセル | 確認 | 保存 | 削除 | 編集 | コピー | 参加 | 退出
    メンバー | チャンネル | オンライン | ログアウト`,
  zh: `
    登录 | 注册 | 用户名 | 密码 | 电子邮箱
    记住我（保持登录并在此设备上保存登录信息） | 将此设备锁定到我的用户名（此处禁止其他用户名）
    服务器 | 进入 Brimlake → | 📷 使用登录码 | 🔑 通行密钥 | 忘记密码？ | 已保存的账号
    留下来坐坐。 | 自由。开放。自托管。Ultra-HD。
    搜索或按 Ctrl+K | 消息… | 发送 | 添加文件 | GIF | 表情 | 投票
    设置 | 个人资料 | 外观 | 语音 | 快捷键 | 无障碍 | 安全 | 自定义 CSS | 团队 | 管理 | 实例 | 关于
    私信 | 好友 | 发现 | 机器人 | 任务 | 收件箱
    关闭 | 取消 | 确认 | 保存 | 删除 | 编辑 | 复制 | 加入 | 离开
    成员 | 频道 | 在线 | 退出登录`,
  ko: `
    로그인 | 회원가입 | 사용자 이름 | 비밀번호 | 이메일
    로그인 상태 유지 (이 기기에 로그인 정보 저장) | 이 기기를 내 사용자 이름으로 고정 (다른 이름 차단)
    서버 | Brimlake 입장 → | 📷 로그인 코드 사용 | 🔑 패스키 | 비밀번호를 잊으셨나요? | 저장된 계정
    잠시 머물다 가세요. | 자유롭게. 개방적으로. 직접 호스팅. Ultra-HD.
    검색 또는 Ctrl+K | 메시지… | 보내기 | 파일 첨부 | GIF | 이모지 | 투표
    설정 | 프로필 | 화면 | 음성 | 단축키 | 접근성 | 보안 | 사용자 CSS | 팀 | 관리 | 인스턴스 | 정보
    다이렉트 메시지 | 친구 | 둘러보기 | 봇 | 퀘스트 | 받은 편지함
    닫기 | 취소 | 확인 | 저장 | 삭제 | 편집 | 복사 | 참가 | 나가기
    멤버 | 채널 | 온라인 | 로그아웃`,
  th: `
    เข้าสู่ระบบ | สมัครสมาชิก | ชื่อผู้ใช้ | รหัสผ่าน | อีเมล
    จดจำฉันไว้ (อยู่ในระบบต่อและบันทึกการเข้าสู่ระบบในอุปกรณ์นี้) | ล็อกอุปกรณ์นี้กับชื่อผู้ใช้ของฉัน (ไม่ให้ใช้ชื่ออื่นที่นี่)
    เซิร์ฟเวอร์ | เข้าสู่ Brimlake → | 📷 ใช้รหัสเข้าสู่ระบบ | 🔑 พาสคีย์ | ลืมรหัสผ่านใช่ไหม | บัญชีที่บันทึกไว้
    อยู่ด้วยกันสักพัก | อิสระ เปิดกว้าง โฮสต์เอง Ultra-HD
    ค้นหาหรือกด Ctrl+K | ข้อความ… | ส่ง | แนบไฟล์ | GIF | อีโมจิ | โพล
    การตั้งค่า | โปรไฟล์ | รูปลักษณ์ | เสียง | ปุ่มลัด | การช่วยการเข้าถึง | ความปลอดภัย | CSS กำหนดเอง | ทีม | ผู้ดูแล | อินสแตนซ์ | เกี่ยวกับ
    ข้อความส่วนตัว | เพื่อน | สำรวจ | บอท | ภารกิจ | กล่องข้อความ
    ปิด | ยกเลิก | ยืนยัน | บันทึก | ลบ | แก้ไข | คัดลอก | เข้าร่วม | ออก
    สมาชิก | ช่อง | ออนไลน์ | ออกจากระบบ`,
  vi: `
    Đăng nhập | Đăng ký | Tên người dùng | Mật khẩu | Email
    Ghi nhớ tôi (giữ đăng nhập và lưu đăng nhập trên thiết bị này) | Khóa thiết bị này với tên người dùng của tôi (chặn tên khác tại đây)
    Máy chủ | Vào Brimlake → | 📷 Dùng mã đăng nhập | 🔑 Khóa truy cập | Quên mật khẩu? | TÀI KHOẢN ĐÃ LƯU
    Ở lại một lát nhé. | Tự do. Mở. Tự lưu trữ. Ultra-HD.
    Tìm kiếm hoặc Ctrl+K | Tin nhắn… | Gửi | Đính kèm tệp | GIF | Emoji | Bình chọn
    Cài đặt | Hồ sơ | Giao diện | Giọng nói | Phím tắt | Trợ năng | Bảo mật | CSS tùy chỉnh | Đội ngũ | Quản trị | Máy chủ khác | Giới thiệu
    Tin nhắn trực tiếp | Bạn bè | Khám phá | Bot | Nhiệm vụ | Hộp thư đến
    Đóng | Hủy | Xác nhận | Lưu | Xóa | Sửa | Sao chép | Tham gia | Rời đi
    THÀNH VIÊN | KÊNH | trực tuyến | Đăng xuất`,
  id: `
    Masuk | Daftar | Nama pengguna | Kata sandi | Email
    Ingat saya (tetap masuk dan simpan login di perangkat ini) | Kunci perangkat ini ke nama pengguna saya (memblokir nama lain di sini)
    Server | Masuk ke Brimlake → | 📷 Pakai kode masuk | 🔑 Kunci sandi | Lupa kata sandi? | AKUN TERSIMPAN
    Tinggallah sejenak. | Bebas. Terbuka. Dihosting sendiri. Ultra-HD.
    Cari atau Ctrl+K | Pesan… | Kirim | Lampirkan file | GIF | Emoji | Jajak pendapat
    Pengaturan | Profil | Tampilan | Suara | Pintasan | Aksesibilitas | Keamanan | CSS kustom | Tim | Admin | Instans | Tentang
    Pesan langsung | Teman | Jelajahi | Bot | Misi | Kotak masuk
    Tutup | Batal | Konfirmasi | Simpan | Hapus | Edit | Salin | Gabung | Keluar dari sini
    ANGGOTA | KANAL | daring | Keluar`,
  ms: `
    Log masuk | Daftar | Nama pengguna | Kata laluan | E-mel
    Ingat saya (kekal log masuk dan simpan log masuk pada peranti ini) | Kunci peranti ini kepada nama pengguna saya (menyekat nama lain di sini)
    Pelayan | Masuk ke Brimlake → | 📷 Guna kod log masuk | 🔑 Kunci laluan | Lupa kata laluan? | AKAUN DISIMPAN
    Singgahlah sebentar. | Bebas. Terbuka. Dihoskan sendiri. Ultra-HD.
    Cari atau Ctrl+K | Mesej… | Hantar | Lampirkan fail | GIF | Emoji | Tinjauan
    Tetapan | Profil | Penampilan | Suara | Pintasan | Kebolehcapaian | Keselamatan | CSS tersuai | Pasukan | Pentadbir | Instans | Perihal
    Mesej langsung | Rakan | Terokai | Bot | Misi | Peti masuk
    Tutup | Batal | Sahkan | Simpan | Padam | Edit | Salin | Sertai | Tinggalkan
    AHLI | SALURAN | dalam talian | Log keluar`,
  sv: `
    Logga in | Registrera dig | Användarnamn | Lösenord | E-post
    Kom ihåg mig (förbli inloggad och spara inloggningen på den här enheten) | Lås enheten till mitt användarnamn (blockerar andra namn här)
    Server | Gå in i Brimlake → | 📷 Använd inloggningskod | 🔑 Nyckel | Glömt lösenordet? | SPARADE KONTON
    Stanna en stund. | Fritt. Öppet. På egen server. Ultra-HD.
    Sök eller Ctrl+K | Meddelande… | Skicka | Bifoga filer | GIF:ar | Emoji | Omröstning
    Inställningar | Profil | Utseende | Röst | Kortkommandon | Tillgänglighet | Säkerhet | Egen CSS | Team | Administration | Instanser | Om
    Direktmeddelanden | Vänner | Upptäck | Botar | Uppdrag | Inkorg
    Stäng | Avbryt | Bekräfta | Spara | Ta bort | Redigera | Kopiera | Gå med | Lämna
    MEDLEMMAR | KANALER | online | Logga ut`,
  nb: `
    Logg inn | Registrer deg | Brukernavn | Passord | E-post
    Husk meg (forbli innlogget og lagre innloggingen på denne enheten) | Lås enheten til brukernavnet mitt (blokkerer andre navn her)
    Server | Gå inn i Brimlake → | 📷 Bruk innloggingskode | 🔑 Tilgangsnøkkel | Glemt passordet? | LAGREDE KONTOER
    Bli en stund. | Fritt. Åpent. På egen server. Ultra-HD.
    Søk eller Ctrl+K | Melding… | Send | Legg ved filer | GIF-er | Emoji | Avstemning
    Innstillinger | Profil | Utseende | Stemme | Snarveier | Tilgjengelighet | Sikkerhet | Egen CSS | Team | Administrasjon | Instanser | Om
    Direktemeldinger | Venner | Utforsk | Boter | Oppdrag | Innboks
    Lukk | Avbryt | Bekreft | Lagre | Slett | Rediger | Kopier | Bli med | Forlat
    MEDLEMMER | KANALER | pålogget | Logg ut`,
  da: `
    Log ind | Opret konto | Brugernavn | Adgangskode | E-mail
    Husk mig (forbliv logget ind og gem login på denne enhed) | Lås enheden til mit brugernavn (blokerer andre navne her)
    Server | Gå ind i Brimlake → | 📷 Brug login-kode | 🔑 Adgangsnøgle | Glemt adgangskoden? | GEMTE KONTI
    Bliv lidt. | Frit. Åbent. På egen server. Ultra-HD.
    Søg eller Ctrl+K | Besked… | Send | Vedhæft filer | GIF’er | Emoji | Afstemning
    Indstillinger | Profil | Udseende | Stemme | Genveje | Tilgængelighed | Sikkerhed | Egen CSS | Team | Administration | Instanser | Om
    Direkte beskeder | Venner | Udforsk | Botter | Opgaver | Indbakke
    Luk | Annuller | Bekræft | Gem | Slet | Rediger | Kopiér | Deltag | Forlad
    MEDLEMMER | KANALER | online | Log ud`,
  fi: `
    Kirjaudu sisään | Rekisteröidy | Käyttäjänimi | Salasana | Sähköposti
    Muista minut (pysy kirjautuneena ja tallenna kirjautuminen tälle laitteelle) | Lukitse laite omaan käyttäjänimeeni (estää muut nimet täällä)
    Palvelin | Siirry Brimlakeen → | 📷 Käytä kirjautumiskoodia | 🔑 Pääsyavain | Unohditko salasanan? | TALLENNETUT TILIT
    Jää hetkeksi. | Vapaa. Avoin. Omalla palvelimella. Ultra-HD.
    Hae tai Ctrl+K | Viesti… | Lähetä | Liitä tiedostoja | GIFit | Emojit | Kysely
    Asetukset | Profiili | Ulkoasu | Ääni | Pikanäppäimet | Esteettömyys | Turvallisuus | Oma CSS | Tiimi | Ylläpito | Palvelimet | Tietoja
    Yksityisviestit | Kaverit | Löydä | Botit | Tehtävät | Saapuneet
    Sulje | Peruuta | Vahvista | Tallenna | Poista | Muokkaa | Kopioi | Liity | Poistu
    JÄSENET | KANAVAT | paikalla | Kirjaudu ulos`,
  el: `
    Σύνδεση | Εγγραφή | Όνομα χρήστη | Κωδικός πρόσβασης | Email
    Να με θυμάσαι (παραμονή σε σύνδεση και αποθήκευση σε αυτή τη συσκευή) | Κλείδωμα της συσκευής στο όνομά μου (αποκλείει άλλα ονόματα εδώ)
    Διακομιστής | Είσοδος στο Brimlake → | 📷 Χρήση κωδικού σύνδεσης | 🔑 Κλειδί πρόσβασης | Ξεχάσατε τον κωδικό; | ΑΠΟΘΗΚΕΥΜΕΝΟΙ ΛΟΓΑΡΙΑΣΜΟΙ
    Μείνετε λίγο. | Ελεύθερο. Ανοιχτό. Στον δικό σας διακομιστή. Ultra-HD.
    Αναζήτηση ή Ctrl+K | Μήνυμα… | Αποστολή | Επισύναψη αρχείων | GIF | Emoji | Δημοσκόπηση
    Ρυθμίσεις | Προφίλ | Εμφάνιση | Φωνή | Συντομεύσεις | Προσβασιμότητα | Ασφάλεια | Δικό μου CSS | Ομάδα | Διαχείριση | Διακομιστές | Σχετικά
    Προσωπικά μηνύματα | Φίλοι | Ανακάλυψη | Bots | Αποστολές | Εισερχόμενα
    Κλείσιμο | Ακύρωση | Επιβεβαίωση | Αποθήκευση | Διαγραφή | Επεξεργασία | Αντιγραφή | Συμμετοχή | Αποχώρηση
    ΜΕΛΗ | ΚΑΝΑΛΙΑ | σε σύνδεση | Αποσύνδεση`,
  he: `
    התחברות | הרשמה | שם משתמש | סיסמה | דוא״ל
    זכור אותי (להישאר מחובר ולשמור את ההתחברות במכשיר זה) | נעילת מכשיר זה לשם המשתמש שלי (חוסם שמות אחרים כאן)
    שרת | כניסה ל־Brimlake ← | 📷 שימוש בקוד כניסה | 🔑 מפתח גישה | שכחת סיסמה? | חשבונות שמורים
    הישארו קצת. | חופשי. פתוח. בשרת שלכם. Ultra-HD.
    חיפוש או Ctrl+K | הודעה… | שליחה | צירוף קבצים | GIF | אמוג׳י | סקר
    הגדרות | פרופיל | מראה | קול | קיצורי מקשים | נגישות | אבטחה | CSS אישי | צוות | ניהול | שרתים | אודות
    הודעות ישירות | חברים | גילוי | בוטים | משימות | דואר נכנס
    סגירה | ביטול | אישור | שמירה | מחיקה | עריכה | העתקה | הצטרפות | עזיבה
    משתתפים | ערוצים | מחוברים | התנתקות`,
  cs: `
    Přihlásit se | Registrovat se | Uživatelské jméno | Heslo | E-mail
    Zapamatovat si mě (zůstat přihlášen a uložit přihlášení v tomto zařízení) | Uzamknout zařízení na mé jméno (blokuje zde jiná jména)
    Server | Vstoupit do Brimlake → | 📷 Použít přihlašovací kód | 🔑 Přístupový klíč | Zapomněli jste heslo? | ULOŽENÉ ÚČTY
    Zůstaňte chvíli. | Svobodné. Otevřené. Na vlastním serveru. Ultra-HD.
    Hledat nebo Ctrl+K | Zpráva… | Odeslat | Přiložit soubory | GIFy | Emoji | Anketa
    Nastavení | Profil | Vzhled | Hlas | Zkratky | Přístupnost | Zabezpečení | Vlastní CSS | Tým | Správa | Instance | O aplikaci
    Přímé zprávy | Přátelé | Objevovat | Boti | Úkoly | Doručené
    Zavřít | Zrušit | Potvrdit | Uložit | Smazat | Upravit | Kopírovat | Připojit se | Odejít
    ČLENOVÉ | KANÁLY | online | Odhlásit se`,
  sk: `
    Prihlásiť sa | Registrovať sa | Používateľské meno | Heslo | E-mail
    Zapamätať si ma (zostať prihlásený a uložiť prihlásenie v tomto zariadení) | Uzamknúť zariadenie na moje meno (blokuje tu iné mená)
    Server | Vstúpiť do Brimlake → | 📷 Použiť prihlasovací kód | 🔑 Prístupový kľúč | Zabudli ste heslo? | ULOŽENÉ ÚČTY
    Zostaňte chvíľu. | Slobodné. Otvorené. Na vlastnom serveri. Ultra-HD.
    Hľadať alebo Ctrl+K | Správa… | Odoslať | Priložiť súbory | GIFy | Emoji | Anketa
    Nastavenia | Profil | Vzhľad | Hlas | Skratky | Prístupnosť | Zabezpečenie | Vlastné CSS | Tím | Správa servera | Inštancie | O aplikácii
    Priame správy | Priatelia | Objavovať | Boti | Úlohy | Doručené
    Zavrieť | Zrušiť | Potvrdiť | Uložiť | Odstrániť | Upraviť | Kopírovať | Pripojiť sa | Odísť
    ČLENOVIA | KANÁLY | online | Odhlásiť sa`,
  ro: `
    Autentificare | Înregistrare | Nume de utilizator | Parolă | E-mail
    Ține-mă minte (rămâi conectat și salvează autentificarea pe acest dispozitiv) | Leagă dispozitivul de numele meu (blochează alte nume aici)
    Server | Intră în Brimlake → | 📷 Folosește un cod de autentificare | 🔑 Cheie de acces | Ai uitat parola? | CONTURI SALVATE
    Mai rămâi puțin. | Liber. Deschis. Găzduit de tine. Ultra-HD.
    Caută sau Ctrl+K | Mesaj… | Trimite | Atașează fișiere | GIF-uri | Emoji | Sondaj
    Setări | Profil | Aspect | Voce | Scurtături | Accesibilitate | Securitate | CSS propriu | Echipă | Administrare | Instanțe | Despre
    Mesaje directe | Prieteni | Descoperă | Boți | Misiuni | Mesaje primite
    Închide | Anulează | Confirmă | Salvează | Șterge | Editează | Copiază | Alătură-te | Părăsește
    MEMBRI | CANALE | online | Deconectare`,
  hu: `
    Bejelentkezés | Regisztráció | Felhasználónév | Jelszó | E-mail
    Emlékezz rám (maradj bejelentkezve, és mentsd el a belépést ezen az eszközön) | Az eszköz zárolása a nevemhez (itt más neveket letilt)
    Kiszolgáló | Belépés a Brimlake-be → | 📷 Belépési kód használata | 🔑 Azonosítókulcs | Elfelejtetted a jelszavad? | MENTETT FIÓKOK
    Maradj egy kicsit. | Szabad. Nyílt. Saját kiszolgálón. Ultra-HD.
    Keresés vagy Ctrl+K | Üzenet… | Küldés | Fájlok csatolása | GIF-ek | Emoji | Szavazás
    Beállítások | Profil | Megjelenés | Hang | Gyorsbillentyűk | Akadálymentesség | Biztonság | Saját CSS | Csapat | Adminisztráció | Példányok | Névjegy
    Közvetlen üzenetek | Barátok | Felfedezés | Botok | Küldetések | Bejövő
    Bezárás | Mégse | Megerősítés | Mentés | Törlés | Szerkesztés | Másolás | Csatlakozás | Kilépés
    TAGOK | CSATORNÁK | elérhető | Kijelentkezés`,
  bg: `
    Вход | Регистрация | Потребителско име | Парола | Имейл
    Запомни ме (остани в профила и запази входа на това устройство) | Заключи устройството към моето име (блокира други имена тук)
    Сървър | Влез в Brimlake → | 📷 Използвай код за вход | 🔑 Ключ за достъп | Забравена парола? | ЗАПАЗЕНИ ПРОФИЛИ
    Остани за малко. | Свободно. Отворено. На собствен сървър. Ultra-HD.
    Търси или Ctrl+K | Съобщение… | Изпрати | Прикачи файлове | GIF | Емоджи | Анкета
    Настройки | Профил | Изглед | Глас | Клавишни комбинации | Достъпност | Сигурност | Собствен CSS | Екип | Администрация | Инстанции | Относно
    Лични съобщения | Приятели | Откривай | Ботове | Мисии | Входящи
    Затвори | Отказ | Потвърди | Запази | Изтрий | Редактирай | Копирай | Присъедини се | Напусни
    ЧЛЕНОВЕ | КАНАЛИ | на линия | Изход`,
  hr: `
    Prijava | Registracija | Korisničko ime | Lozinka | E-pošta
    Zapamti me (ostani prijavljen i spremi prijavu na ovom uređaju) | Zaključaj uređaj na moje ime (ovdje blokira druga imena)
    Poslužitelj | Uđi u Brimlake → | 📷 Upotrijebi kod za prijavu | 🔑 Pristupni ključ | Zaboravljena lozinka? | SPREMLJENI RAČUNI
    Ostani malo. | Slobodno. Otvoreno. Na vlastitom poslužitelju. Ultra-HD.
    Traži ili Ctrl+K | Poruka… | Pošalji | Priloži datoteke | GIF-ovi | Emoji | Anketa
    Postavke | Profil | Izgled | Glas | Prečaci | Pristupačnost | Sigurnost | Vlastiti CSS | Tim | Administracija | Instance | O aplikaciji
    Izravne poruke | Prijatelji | Otkrij | Botovi | Zadaci | Pristigla pošta
    Zatvori | Odustani | Potvrdi | Spremi | Izbriši | Uredi | Kopiraj | Pridruži se | Napusti
    ČLANOVI | KANALI | na mreži | Odjava`,
  ca: `
    Inicia la sessió | Registra’t | Nom d’usuari | Contrasenya | Correu electrònic
    Recorda’m (mantén la sessió i desa l’accés en aquest dispositiu) | Vincula aquest dispositiu al meu nom (hi bloqueja altres noms)
    Servidor | Entra a Brimlake → | 📷 Fes servir un codi d’accés | 🔑 Clau d’accés | Has oblidat la contrasenya? | COMPTES DESATS
    Queda’t una estona. | Lliure. Obert. Autoallotjat. Ultra-HD.
    Cerca o Ctrl+K | Missatge… | Envia | Adjunta fitxers | GIF | Emoji | Enquesta
    Configuració | Perfil | Aparença | Veu | Dreceres | Accessibilitat | Seguretat | CSS propi | Equip | Administració | Instàncies | Quant a
    Missatges directes | Amics | Descobreix | Bots | Missions | Safata d’entrada
    Tanca | Cancel·la | Confirma | Desa | Suprimeix | Edita | Copia | Uneix-t’hi | Surt
    MEMBRES | CANALS | en línia | Tanca la sessió`,
}
