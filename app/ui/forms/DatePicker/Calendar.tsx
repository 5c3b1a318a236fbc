/*
 * Draws one page of days, months or years and turns a tap on a cell into a new date or a finer
 * page. The level and the page are local state, while the selected date and its bounds come from
 * the parent. The functions in `pages` build the title, the step and the cells of a level. Cell
 * values are ISO texts cut to the level's precision, so selection and bounds are tested by
 * comparing text. A year leads to its months and a month to its days; a day is reported through
 * `onChange`.
 */
import { formatPattern } from 'app/core/time/pattern'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { type Choice, ChoiceGrid } from './ChoiceGrid'
import { IconStep } from './IconStep'

interface CalendarProps {
  date: Temporal.PlainDate
  minimum?: Temporal.PlainDate
  maximum?: Temporal.PlainDate
  /** Height of one of the seven rows. */
  rowHeight: number
  onChange: (date: Temporal.PlainDate) => void
}

/** What the driver chooses from: the days of a month, the months of a year, or twelve years. */
type Level = 'days' | 'months' | 'years'

/**
 * Weeks start on Sunday, and the grid's indent depends on that. Temporal numbers Monday as 1 and
 * Sunday as 7, so `dayOfWeek % 7` gives 0 empty cells for a month starting on Sunday and 3 for one
 * starting on Wednesday.
 */
const weekdays = ['S', 'M', 'T', 'W', 'T', 'F', 'S']

/** Lets the driver choose a day. The title opens a choice of years and months. */
export function Calendar({ date, minimum, maximum, rowHeight, onChange }: CalendarProps) {
  const [level, setLevel] = useState<Level>('days')
  // The page stays on the first of a month: `pages.days` counts on from it, and its weekday sets
  // the indent. A later change of `date` moves the selection but doesn't turn the page.
  const [page, setPage] = useState(date.with({ day: 1 }))
  const { title, step, columns, choices } = pages[level](page)
  // 10 for days ('2024-03-15'), 7 for months ('2024-03') and 4 for years ('2024').
  const length = choices[0].value.length
  // Bounds are inclusive and cut to the level's length. With a minimum of 2024-03-15, the month
  // '2024-03' stays enabled because it contains allowed days, but the day '2024-03-14' is
  // disabled. Text order equals date order here as long as years have four digits.
  const isOutside = (value: string) =>
    value < String(minimum ?? '').slice(0, length) ||
    (maximum !== undefined && value > String(maximum).slice(0, length))

  const choose = (value: string) => {
    if (level === 'days') return onChange(Temporal.PlainDate.from(value))
    // A year has no month part, so '2024' opens January 2024, while '2024-03' opens March. `with`
    // keeps the day at 1.
    setPage(page.with({ year: Number(value.slice(0, 4)), month: Number(value.slice(5) || 1) }))
    setLevel(level === 'years' ? 'months' : 'days')
  }

  // The area below the weekdays is six rows high on all levels, so the dialog keeps its size. A
  // month needs at most 6 empty cells and 31 days, which is 37 cells or six rows of seven. Twelve
  // months or years fill four rows of 1.5. The weekdays are made transparent rather than removed
  // for the same reason.
  return (
    <View style={styles.calendar}>
      <View style={[styles.header, { height: rowHeight }]}>
        <IconStep
          name="chevron-left"
          label="Earlier"
          onPress={() => setPage(page.subtract(step))}
        />
        <TouchableOpacity
          aria-label={`${title}, choose a year`}
          onPress={() => setLevel(level === 'years' ? 'days' : 'years')}
          style={styles.title}
        >
          <Text style={styles.titleText}>{title}</Text>
        </TouchableOpacity>
        <IconStep name="chevron-right" label="Later" onPress={() => setPage(page.add(step))} />
      </View>
      <View style={[styles.header, level !== 'days' && styles.hidden]} aria-hidden>
        {weekdays.map((name, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: some days of the week share a letter
          <Text key={index} style={styles.weekday}>
            {name}
          </Text>
        ))}
      </View>
      <View style={{ height: rowHeight * 6 }}>
        <ChoiceGrid
          label={title}
          columns={columns}
          rowHeight={level === 'days' ? rowHeight : rowHeight * 1.5}
          indent={level === 'days' ? page.dayOfWeek % 7 : 0}
          choices={choices.map(choice => ({ ...choice, disabled: isOutside(choice.value) }))}
          selected={date.toString().slice(0, length)}
          onChoose={choose}
        />
      </View>
    </View>
  )
}

interface Page {
  title: string
  /** The distance between two pages. */
  step: { months: number }
  columns: number
  choices: Choice<string>[]
}

const pages: Record<Level, (page: Temporal.PlainDate) => Page> = {
  days: page => ({
    title: write(page, 'MMMM YYYY'),
    step: { months: 1 },
    columns: 7,
    choices: range(page.daysInMonth).map(index => {
      const day = page.add({ days: index })
      return { value: String(day), text: String(day.day), label: write(day, 'dddd, MMMM D') }
    }),
  }),
  months: page => ({
    title: String(page.year),
    step: { months: 12 },
    columns: 3,
    choices: range(12).map(index => {
      const month = page.with({ month: index + 1 })
      return {
        value: write(month, 'YYYY-MM'),
        text: write(month, 'MMM'),
        label: write(month, 'MMMM'),
      }
    }),
  }),
  years: page => {
    // Pages start at multiples of twelve, so any year leads to the same page as its neighbours:
    // 2024 % 12 is 8, which gives 2016 to 2027. The step of 144 months then reaches 2028 to 2039
    // without overlap.
    const first = page.year - (page.year % 12)
    return {
      title: `${first} – ${first + 11}`,
      step: { months: 144 },
      columns: 3,
      choices: range(12).map(index => ({ value: `${first + index}`, text: `${first + index}` })),
    }
  },
}

/**
 * Counts from 0, so `range(3)` is 0, 1, 2.
 */
const range = (length: number) => Array.from({ length }, (_, index) => index)

const write = (date: Temporal.PlainDate, pattern: string) =>
  formatPattern(date.toPlainDateTime(), pattern)

const styles = StyleSheet.create({
  calendar: { alignSelf: 'stretch' },
  header: { flexDirection: 'row', alignItems: 'center' },
  hidden: { opacity: 0 },
  title: { flex: 1, height: '100%', alignItems: 'center', justifyContent: 'center' },
  titleText: bold('largeText'),
  weekday: {
    ...bold('smallerText10', Colors.lightGrayTextColor),
    flex: 1,
    textAlign: 'center',
    paddingVertical: 4 * scaleFactor,
  },
})
