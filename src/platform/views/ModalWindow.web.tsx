import type { ComponentType } from 'react'
import { Modal } from 'react-native'
import type { ModalWindowProps } from './contract'

export const ModalWindow: ComponentType<ModalWindowProps> = Modal
