/*
 * Maps the type of each form part to the component that edits it, so a form can look up its
 * control by key. The `Record` type makes the compiler demand an entry for each button part and
 * extra part. Related types share a component, such as the two date pickers, which then has to
 * tell them apart by its parameter. Components behind `defineAsyncComponent` are loaded when they
 * are first rendered, so they can appear later than the rest of the form.
 */
import { defineAsyncComponent, h, type Component } from 'vue'
import type { ExtraPart } from '../../flow/form-type'
import AtomSlider from '../../values/AtomSlider.vue'
import type { ButtonPart } from '../../values/control-parts'
import AtomCheckbox from './AtomCheckbox.vue'
import AtomChoice from './AtomChoice.vue'
import AtomDate from './AtomDate.vue'
import AtomGrid from './AtomGrid.vue'
import AtomKeyboard from './AtomKeyboard.vue'
import AtomNumber from './AtomNumber.vue'
import AtomPassword from './AtomPassword.vue'
import AtomRemoteFiles from './AtomRemoteFiles.vue'
import AtomRemoteSelect from './AtomRemoteSelect.vue'
import AtomSelect from './AtomSelect.vue'
import ColourButton from './ColourButton.vue'
import ContentPasteButton from './ContentPasteButton.vue'
import LongTextButton from './LongTextButton.vue'
import ModalButton from './ModalButton.vue'
import OptionListControl from './OptionListControl.vue'
import PathButton from './PathButton.vue'
import PickButton from './PickButton.vue'
import PointButton from './PointButton.vue'

/**
 * The Vue components with which the user edits parameters. Each one gets its parameter as `renderData`, and
 * emits `refresh` with the new value. The event `enter` inserts text into the text field. The event `settle`
 * sets an initial value, without an undo step.
 */
export const controls: Record<ButtonPart | ExtraPart, Component> = {
  // The function declares no props, so Vue hands it all attributes and listeners in `props`, and
  // the spread passes them on to `PickButton`. `isChooser` comes last so that nothing in `props`
  // can override it. The entries `PICK` and `CVPICK` use the same button without this setting.
  CVIMAGE: (props) => h(PickButton, { ...props, isChooser: true }),
  COLOR: ColourButton,
  FILE: PathButton,
  TEXTAREAMODAL: LongTextButton,
  REMOTEFOLDERS: AtomRemoteFiles,

  PICK: PickButton,
  CVPICK: PickButton,
  GRID: AtomGrid,
  SLIDER: AtomSlider,
  CHECKBOX: AtomCheckbox,
  CHECKBOXGROUP: AtomChoice,
  RADIO: AtomChoice,
  SELECT: AtomSelect,
  SWITCH: AtomChoice,
  KEYBOARD: AtomKeyboard,
  FONTSIZENUMBER: AtomNumber,
  MODALBUTTON: ModalButton,
  DEFAULTDATEPICKER: AtomDate,
  RANGEDATEPICKER: AtomDate,
  OPTIONSLIST: OptionListControl,
  DEFAULTPASSWORD: AtomPassword,
  PROCESSPARAM: defineAsyncComponent(() => import('./ProcessParam.vue')),
  FACTORELEMENT: defineAsyncComponent(() => import('./AtomContractElement.vue')),
  CONTENTPASTE: ContentPasteButton,
  MOUSEPOSITION: PointButton,
  SCRIPTPARAMS: defineAsyncComponent(() => import('./AtomScriptParams.vue')),
  AIWORKFLOW: defineAsyncComponent(() => import('./AIWorkFlow.vue')),
  REMOTEPARAMS: AtomRemoteSelect,
}
