/*
 * Tells what part of speech a common English word can be, so that other code can ask without
 * parsing the sentence. The four lists are built once, when the module loads: wordSet gets one
 * string whose words stand apart by spaces and line breaks alone. The lists overlap. Cut, put and
 * read are in both VERBS and PAST, and slow is in both VERBS and ADJECTIVES. A hit therefore says
 * what a word can be, not what it is in its sentence, and code that tries several lists depends on
 * the order in which it asks. Was, been and had are in none of them.
 */
import { wordSet } from '../speech/contentWords.ts';

/** As a dictionary lists them. */
export const VERBS = wordSet(`
  abandon accept access accomplish achieve acknowledge acquire act adapt add address adjust admire
  admit adopt advance affect afford agree aim allow announce answer apologize appear apply appreciate
  approach approve argue arrange arrest arrive ask assist assume assure attach attack attend attract
  automate avoid bake balance ban bear beat become beg begin behave believe belong benefit bet bite
  blame bleed block blow boil boost borrow bother bounce break breathe bring build burn buy calculate
  call cancel care carry catch cause celebrate challenge change charge chase cheat check cheer choose
  chop claim clarify clean click climb close collapse collect combat combine come comment commit
  communicate commute compare compete complain complete compose compromise concentrate conduct confess
  confront confuse connect conquer consider consult contain continue contribute control convince cook
  cooperate cope copy correct cost count cover crash crawl create creep cross crush cry cure cut dance
  date deal debate decide declare decrease defeat defend delay deliver demand demonstrate deny depend
  describe deserve design destroy detect determine develop die dig direct disagree disappear discover
  discuss dismiss disrupt dissolve distract divide do dominate double doubt download drag draw dream
  dress drink drive drop dump earn ease eat edit educate eliminate embrace emerge emphasize empower
  enable enact encourage end endure enforce engage enhance enjoy ensure enter erase escape establish
  estimate evolve exaggerate examine exercise exist expand expect experience explain explode exploit
  explore express extend face fail fake fall fear feed feel fight figure fill find finish fire fit fix
  flip float fly focus fold follow force forge forget forgive form freeze frighten frustrate fry
  fulfill fund gain gather generate get give go govern grab graduate grant greet grill grow guarantee
  guard guess guide hand handle hang happen harvest hate have heal hear heat help hesitate hide hinder
  hire hit hold honor hope host hug hunt hurry hurt identify ignite ignore imagine imitate impose
  impress improve include increase influence inform inject insist inspire install interrupt interview
  introduce invade invent invest invite involve irritate issue join judge jump keep kick kill kiss
  knock know land last laugh launch lay lead lean learn leave lend let lie lift like limit listen live
  load lock look lose love maintain make manage mark marry master match matter mean measure meet melt
  memorize mention mess mind miss mix modify monitor move multiply murder navigate need neglect
  negotiate note notice notify obey observe offer open operate oppose order overcome overestimate
  overthink owe own pack paint park participate pass pay peel perform permit persuade phone photograph
  pick pitch plan plant play please plow point polish post pour practice pray predict prefer prepare
  present preserve press pretend prevail prevent print proceed produce promise promote propose prosper
  protect prove provide pull punish purchase pursue push put qualify quit quote race raise reach react
  read realise realize rebuild recall receive recognise recognize recommend record recover recruit
  recycle reduce reflect reform refuse regret rehearse reinforce reject relate relax rely remain
  remember remind remove renew renovate rent repair repeat replace report represent require rescue
  resist resolve respect respond rest restore restrain rethink retire return reveal reverse review
  reward rewrite ride ring rise risk roll rot rotate rub ruin rule run sacrifice sail save say scale
  scare scream scroll scrub search secure see seek seem seize sell send separate serve set settle
  shake shape share sharpen shave shift shine shock shoot shout show shrink shut sign simplify sing
  sink sit skip sleep slide slip slow smell smile snap sneak soak solve sort sound speak specify speed
  spell spend spill spin split spoil spot spread squeeze stand stare start starve stay steal steer
  step stick stir stop strengthen stretch strike struggle study submit succeed suck sue suffer suggest
  support suppose surprise survive sustain swallow swear sweat sweep swim swing switch tackle take
  talk tap target taste tax teach tear tell tend test thank think threaten throw tie tip tolerate
  touch track trade train transfer transform translate trap travel treat trick trigger trust try turn
  twist type underestimate undermine understand undo unite unleash unlock upgrade use vanish verify
  view visit vote wait wake walk want warn wash waste watch weaken wear weigh whisper win wipe wish
  wonder work worry worship wrap write yawn yell`);

/** Past forms that don't end in "-ed". */
export const PAST = wordSet(`
  ate became began bit bled blew bought broke brought built burnt came caught chose crept cut did died
  drank drew drove dug fed fell felt flew forgot fought found froze gave got grew heard held hid hung
  kept knew laid learnt led left lent lost made meant met paid put quit ran rang read rode rose said sang
  sank sat saw sent set shook shot shut slept sold spent split spoke spread stole stood struck stuck swam
  taught thought threw told took tore understood went woke won wore wrote`);

/**
 * Participles that differ from their past form, such as taken beside took or sung beside sang.
 * Where both forms are one word, as with kept or built, it stands in PAST alone, so a check for
 * irregular participles has to ask PAST as well. No word is in both of these lists, and keeping it
 * so matters: "they took" is a whole statement, while "they taken" lacks its helper verb. Become
 * is also in VERBS, because its participle equals its base form. Broken, frozen and hidden can
 * describe a thing too, yet they stand only here and not in ADJECTIVES.
 */
export const PARTICIPLES = wordSet(`
  beaten become begun bitten blown broken chosen done drawn driven drunk eaten fallen flown forgiven
  forgotten frozen given gone gotten grown hidden known proven ridden risen seen shown spoken stolen sung
  taken thrown torn woken worn written`);

/**
 * Words that can describe a thing, with some comparatives and superlatives written out beside
 * them, such as better, best, bigger, worse and worst. The endings prove nothing here: tired and
 * scared look like past forms, and amazing and interesting look like verbs in "-ing". Last, mean,
 * own, separate and slow are in VERBS too, and broke is in PAST, as in "we broke the oven" against
 * "we were broke". Only the words around them can settle which is meant. Before adding a word,
 * look whether another list has it already, since a caller that asks both will then get two hits.
 */
export const ADJECTIVES = wordSet(`
  able afraid alone amazing angry awake aware awful bad beautiful best better big bigger black blue brave
  bright broke busy cheap clear clever cold common confident crazy curious daily dark dead deep different
  dirty dry dull early easy elderly empty equal exact expensive extra fair false famous fast fat final
  fine first flat foreign free fresh friendly full funny glad good grateful great green grey half happy
  hard healthy heavy high honest hot huge human hungry ill important interesting kind large last late
  lazy least less light likely local lonely long loose loud lovely low lucky mad main mean modern more
  most narrow native neat new next nice normal okay old only ordinary other own perfect plain poor pretty
  proud pure quick quiet rare raw ready real red rich right rotten rough sad safe same scared second
  secret separate serious sharp short shy sick silly similar simple single slow small smart smooth soft
  solid sore sorry special straight strange strict strong stupid sudden super sure sweet tall thick thin
  tight tiny tired top total tough true ugly unique upset warm weak weird wet white whole wide wild wise
  worse worst worth wrong young`);
