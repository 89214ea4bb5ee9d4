import { defineAsyncComponent, type Component } from 'vue'
import type { formItemCatalogue } from '../../flow/form-type'
import AtomCheckbox from './AtomCheckbox.vue'
import AtomChoice from './AtomChoice.vue'
import AtomGrid from './AtomGrid.vue'
import AtomKeyboard from './AtomKeyboard.vue'
import AtomNumber from './AtomNumber.vue'
import AtomPassword from './AtomPassword.vue'
import AtomRemoteSelect from './AtomRemoteSelect.vue'
import AtomSelect from './AtomSelect.vue'
import AtomDate from './AtomDate.vue'
import AtomSlider from '../../values/AtomSlider.vue'
import ModalButton from './ModalButton.vue'
import OptionListControl from './OptionListControl.vue'
import PickButton from './PickButton.vue'
import PointButton from './PointButton.vue'

/** Content is pasted into the edit box, so that button is the form's own. */
type ExtraPart = Exclude<(typeof formItemCatalogue.extraItem)[number], 'CONTENTPASTE'>

/**
 * Each shows the parameter `renderData`, and reports a new value by `refresh`. What it starts with where nothing is
 * stored is no edit: that goes by `settle`.
 */
export const extraControls: Record<ExtraPart, Component> = {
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
  MOUSEPOSITION: PointButton,
  SCRIPTPARAMS: defineAsyncComponent(() => import('./AtomScriptParams.vue')),
  AIWORKFLOW: defineAsyncComponent(() => import('./AIWorkFlow.vue')),
  REMOTEPARAMS: AtomRemoteSelect,
}
