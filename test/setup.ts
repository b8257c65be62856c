// Screens' tests load their modules while the machine is busy with all others: waiting longer costs a passing test nothing.
import { configure } from '@testing-library/dom'

configure({ asyncUtilTimeout: 10_000 })
