/**
 * The pictures that users can choose as avatars of robots and reusable components. For each category, this is
 * a list of names in the icon set. A saved robot only stores the position of its avatar in this list. So a
 * picture can be replaced by another one, but the order must never change.
 */
export const avatarPictures = {
  internet: `
    browser earth wifi mail cloud-storage search link message router broadcast comments share
    network-tree at-sign web-page send video-conference link-cloud world add-web download-web upload-web
    setting-web locking-web link-two link-three link-cloud-sucess router-one network-drive connection
    connect broadcast-one mail-open mail-download mail-edit mail-review email-push email-search
    email-security email-lock email-successfully send-email accept-email inbox send-one message-one
    message-emoji message-search message-security message-sent message-success message-unread comment
    communication topic topic-discussion online-meeting phone-video-call seo seo-folder share-one
    share-two share-three share-sys bookmark bookmark-one like thumbs-up home people-search login logout
    download download-one upload upload-one refresh transfer-data cast-screen signal-one signal-strength
    star remind voice-message video-one message-privacy timed-mail people-plus avatar user`,
  'office-supplies': `
    paperclip pushpin stapler scissors pencil notebook-one clipboard calendar printer folder-open
    file-cabinet envelope stamp calculator desk-lamp notebook-and-pen box label tag notes pin seal
    notebook notepad calendar-dot calendar-thirty calendar-three schedule printer-one printer-two
    add-print folder folder-plus folder-search folder-lock folder-success folder-settings
    folder-protection folder-close document-folder mail-package mail-unpacking envelope-one tag-one
    calculator-one table-lamp coffee-machine file-text file-excel file-word file-ppt file-pdf file-txt
    file-zip file-editing file-search file-addition file-date file-display file-lock file-success
    file-staff file-settings file-question file-protection file-conversion excel word powerpoint
    form-one list-checkbox checklist agreement instruction inspection log plan doc-detail doc-search
    doc-success newspaper-folding inbox-in recycle-bin delete alarm-clock card-two id-card-h write chair
    teapot`,
  medical: `
    stethoscope first-aid-kit hospital ambulance heart-rate pills injection medicine-bottle-one brain
    lung heart teeth mask nurse-cap red-cross microscope thermometer-one medical-files prescription
    hospital-bed cardioelectric cell chest composition cross-society detection ecg eeg eyes facial-mask
    gastrointestinal gauze general-branch germs hospital-four hospital-three infusion love-and-help
    medical-box medical-mark medicine-bottle medicine-chest nasal needle neural nmr nutrition orthopedic
    pill plastic-surgery pregnant-women renal toxins traditional-chinese-medicine uterus waistline
    weight abdominal hospital-two coronavirus medication-time sickbed wheelchair health health-products
    healthy-recognition heartbeat electrocardiogram handwashing handwashing-fluid thermometer test-tube
    vial cuvette microscope-one muscle bone breast-pump foot baby-feet mouth baby crying-baby
    pure-natural other sleep-one eyebrow`,
  business: `
    briefcase cooperative-handshake chart-line market-analysis shop target trophy user-business
    announcement building-one sales-report necktie gift cup peoples-two rocket handbag phone-telephone
    medal-one commuter-bag clothes-suit men-jacket peoples every-user chart-histogram chart-pie
    chart-ring chart-proportion chart-graph analysis report table-report trend positive-dynamics ranking
    ranking-list gold-medal badge-two certificate target-one shopping-mall shopping-cart
    shopping-cart-one shopping-bag mall-bag gift-box gift-bag buy commodity consume coupon bar-code
    ticket ad ad-product volume-notice headset-one phone-call address-book id-card permissions audit
    gavel tree-diagram appointment building-two building-three building-four booth express-delivery
    truck warehousing order transaction-order workbench creative tips hourglass crown diamond vip-one
    concept-sharing clap data-screen speed key-one carousel-video people-speak mindmap-map slide`,
  'navigation-map': `
    map-draw compass-one local navigation guide-board airplane bus ship train car map-road globe luggage
    road-sign hot-air-balloon mountain bike parking map-road-two map-two map-distance local-pin
    local-two road road-one road-cone road-sign-both planet international journey anchor-two
    airplane-window take-off landing flight-airflow flight-safety in-flight sailing sailboat
    sailboat-one cruise frigate bus-one bus-two tour-bus taxi high-speed-rail railway subway cable-car
    riding riding-one transporter parachute gas steering-wheel dashboard-car tickets-one tickets-two
    tickets-checked passport passport-one check-in gate-machine hotel homestay camp tent tent-banner
    coconut-tree beach-umbrella sunset sunrise vacation photograph telescope radar-two gps aiming
    direction-adjustment repositioning set-off round-trip transfer bridge-one bridge-two light-house
    eiffel-tower great-wall pagoda`,
  'industry-construction': `
    factory-building engineering-vehicle worker electric-drill hammer-and-anvil helmet-one spanner
    screwdriver wind-turbine solar-energy oil-industry ladder tape-measure robot-two stack-light
    elevator nuclear-plant fire-extinguisher assembly-line engineering-brand windmill windmill-one
    windmill-two solar-energy-one petrol fire-extinguisher-one helmet ladder-one land-surveying
    industrial-scales scale-one resistor potentiometer oscillator led-diode heater-resistor chimney city
    city-gate city-one home-two garage gate fence-one fence-two green-house escalators floor-tile
    brdige-three tower signal-tower signal-tower-one clock-tower dome dubai pearl-of-the-orient
    future-build-one future-build-two future-build-three space-colony monument-one monument-two palace
    prison security-stall phone-booth church-one chinese-pavilion circle-house power power-supply plug
    energy-socket thunderbolt battery-storage cylinder tool multi-function-knife shovel-one radiation
    caution harm water-rate boiler terrace open-door pull-door push-door door-handle paint`,
  education: `
    school book-open degree-hat backpack blackboard read-book bachelor-cap classroom ruler experiment
    translate music basketball projector bookshelf piano five-star-badge chess book book-one
    bachelor-cap-one bachelor-cap-two chinese chinese-one writing-fluently ruler-one rule-two
    triangle-ruler round-caliper formula division add-subtract arithmetic arithmetic-one flask music-one
    soccer football badminton tabletennis volleyball swimming-pool preschool parenting-book boy girl
    boy-one girl-one children-pyramid rocking-horse chess-one paper-ship thinking-problem helpcenter
    edit-name projector-one sinusoid scoreboard fitness rope-skipping drumstick trumpet music-cd
    music-list headphone-sound theater film movie edit edit-one apple-one heart-ballon party-balloon
    block-one spinning-top pinwheel whistling gymnastics play-basketball baseball boxing
    hanfu-chinese-style symbol history parabola triangular-pyramid cone sun snowman butterfly`,
  'digital-electronics': `
    computer laptop phone camera keyboard mouse headset-two tv speaker iwatch gamepad drone microphone
    usb cpu battery-full ipad vr-glasses hard-disk radio computer-one laptop-one laptop-computer i-mac
    ipad-one iphone phone-one pad keyboard-one mouse-one monitor-one tv-one camera-one camera-two
    camera-three camera-four camera-five videocamera videocamera-one webcam gopro drone-one airpods
    speaker-one sound stereo-one radio-one microphone-one phonograph record-player cd disk disk-one
    hard-disk-one hdd ssd u-disk usb-one usb-memory-stick usb-type-c usb-micro-one sd sd-card micro-sd
    memory-card memory-card-one memory memory-one sim sim-card hdmi-cable hdmi-connector dvi ethernet-on
    charging-treasure battery-charge plug-one projector-two remote-control remote-control-one
    game-console game-console-one game-handle handheld joystick digital-watches watch watch-one
    virtual-reality-glasses refrigerator`,
  technology: `
    robot server chip blockchain fingerprint face-recognition data-server database-network scan api
    radar smart-optimization protect shield magic signal terminal robot-one database-alert database-lock
    data-lock data-switching data-user data-four data fingerprint-two fingerprint-three
    two-dimensional-code two-dimensional-code-one scanning scanning-two lock lock-one unlock key
    shield-add security protection config setting setting-one setting-two setting-computer
    setting-laptop locking-computer locking-laptop download-computer download-laptop upload-computer
    upload-laptop code-computer code-laptop new-computer hexagon-one multilayer-sphere sphere
    connection-box connection-point six-circular-connection circular-connection relational-graph
    internal-data external-transmission dashboard-one dashboard-two broadcast-radio electric-wave
    electronic-locks-close alarm keyhole devices airplay intercom surveillance-cameras-one
    surveillance-cameras-two receiver voice-input sound-wave activity-source app-switch magnet switch
    timer scan-setting scan-code three-hexagons refraction round-socket clue control`,
  'design-development': `
    code compass graphic-design color-filter layers bezier-curve platte source-code bug magic-wand
    format-brush layout-one electronic-pen hand-painted-plate branch theme page-template code-brackets
    graphic-design-two code-one file-code folder-code branch-one branch-two fork pull-requests merge
    background-color fill effects layout-two layout-three layout-four layout-five grid-two grid-three
    grid-four grid-nine tailoring tailoring-two text font-size text-style text-bold picture picture-one
    picture-album image-files add-pic perspective distortion cube-three cube-four mirror-one rotation
    page carousel textarea switch-button tree-list add-text color-card screenshot curve-adjustment
    contrast beauty material stickers graphic-stitching switch-themes dark-mode brightness
    align-left-two align-top-two view-grid-card view-grid-detail command file-code-one folder-code-one
    application-one application-two drop-down-list checkbox form table add-subset group ungroup
    union-selection intersect-selection`,
  finance: `
    bank wallet bank-card dollar paper-money chart-stock stock-market finance bitcoin pay-code-one
    strongbox income red-envelope exchange funds percentage balance-two diamond-ring trend-two
    bank-card-one bank-card-two bank-transfer currency exchange-one exchange-two exchange-three
    exchange-four expenses-one income-one financing financing-one financing-two heavy-metal ipo
    paper-money-two red-envelopes transaction wallet-one wallet-two wallet-three payment-method pay-code
    pay-code-two flash-payment credit deposit open-an-account insert-card swipe bill pig balance-one
    umbrella umbrella-one umbrella-two hold-seeds sapling diamonds crown-two crown-three history-query
    optional discovery-index chart-line-area chart-histogram-one chart-histogram-two chart-pie-one
    chart-scatter kagi-map area-map bubble-chart pie pie-three pie-four radar-chart trending-up
    trending-down negative-dynamics receive increase sum imbalance diamond-necklace jewelry average
    histogram maximum two-hands shopping-bag-one ticket-one`,
  comp: `
    puzzle components cube application category-management all-application toolkit blocks-and-arrows
    cube-five api-app block-two hexagon-strip nine-points-connected merge-cells split-branch magic-hat
    rocket-one lightning`,
}
