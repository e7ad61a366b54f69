import { defineComponent, h, type PropType, type VNode } from 'vue'

/**
 * One row, which redraws alone: what its content reads (a quantity in the cart, say) is read within this component,
 * so a change there leaves the list and all other rows untouched.
 */
export const VirtualRow = defineComponent({
  props: {
    row: { type: Object, required: true },
    index: { type: Number, required: true },
    /** px */
    top: { type: Number, required: true },
    height: { type: Number, required: true },
    draw: { type: Function as PropType<(props: never) => VNode[]>, required: true },
  },
  setup: (props) => () =>
    h(
      'div',
      { class: 'row', style: { height: `${props.height}px`, transform: `translateY(${props.top}px)` } },
      props.draw({ row: props.row, index: props.index } as never),
    ),
})
