import {type ComponentType, isValidElement, type ReactElement} from 'react';
import type {IconProps} from './icons';
import {ink, type Tone, useTheme} from './theme';

export type LeadIcon = ComponentType<IconProps> | ReactElement;

/** What stands before a title: an icon, or an element of the caller's own such as an avatar. */
export function Lead({icon: Icon, tone = 'soft'}: {icon: LeadIcon; tone?: Tone | undefined}) {
  const {colors} = useTheme();
  return isValidElement(Icon) ? Icon : <Icon size={22} color={ink(tone, colors)} />;
}
