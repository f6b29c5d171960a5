import { h, type FunctionalComponent } from 'vue'
import { icons, type IconName } from '@/services/icons.ts'

interface IconProps {
  name?: IconName
  /** The colour of the words around it, unless given */
  color?: string
  /** A number counts in 1/750 of the screen's width, a text is a length */
  size?: number | string
  strokeWidth?: number
}

export const AppIcon: FunctionalComponent<IconProps> = ({ name, color, size, strokeWidth }) => {
  const length = typeof size === 'number' ? `calc(${size} * var(--u))` : size
  return h('svg', {
    class: 'i',
    viewBox: '0 0 24 24',
    'aria-hidden': true,
    style: { width: length, height: length, stroke: color, strokeWidth },
    innerHTML: icons[name ?? 'check'] ?? icons.check, // constants of ours, never somebody's text
  })
}
AppIcon.props = ['name', 'color', 'size', 'strokeWidth']
