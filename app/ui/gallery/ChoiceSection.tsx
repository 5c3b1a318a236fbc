/*
 * Draws a gallery section of controls that pick a value, driven by local state instead of a form.
 * An enabled control gets its value from a state variable and its handler writes the choice back,
 * so it can be tried out; the disabled ones have no handler. Two time controls share one state, so
 * a change in either reaches the other.
 */
import { FontAwesomeIcon, IonIcon } from 'app/ui/components/GlyphIcons'
import { Checkbox } from 'app/ui/forms/Checkbox'
import { DatePicker } from 'app/ui/forms/DatePicker'
import { DateTimeInput } from 'app/ui/forms/DateTimeInput'
import { PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { Switch } from 'app/ui/forms/Switch'
import { useState } from 'react'
import { Section, Specimens } from './Specimens'

/**
 * The empty string is falsy, so its label falls back to the prompt. It is also the initial `zone`,
 * so the picker starts on that entry.
 */
const zones = ['', 'US/Eastern', 'US/Central', 'US/Mountain', 'US/Pacific', 'US/Alaska'].map(
  value => ({ value, label: value || 'Select a timezone' }),
)
/**
 * Runs from 2026 down to 1967 (2026 - 59), as strings like the `year` state. The initial 1990 is
 * in the list, at index 36.
 */
const years = Array.from({ length: 60 }, (_, index) => String(2026 - index))

export function ChoiceSection() {
  const [zone, setZone] = useState('')
  const [year, setYear] = useState('1990')
  // Starts undefined, so the date input has no value and needs its placeholder.
  const [date, setDate] = useState<string>()
  // Kept with seconds, while the `DatePicker` works without them: `slice(0, 5)` gives it `13:45`,
  // and a choice of `14:20` is stored as `14:20:00`. The 30 seconds are lost then.
  const [time, setTime] = useState('13:45:30')
  // Noon at -05:00 is 11:00 AM in US/Central, whose offset is -06:00 on this day.
  const [moment, setMoment] = useState('2021-03-05 12:00:00-05:00')
  const [isTicked, setTicked] = useState(true)
  const [isOn, setOn] = useState(true)
  const arrow = <IonIcon name="ios-arrow-down" />
  const clock = <FontAwesomeIcon name="clock-o" size={16} color="#ADADAD" />

  return (
    <Section title="Choices">
      <Specimens name="PickerWithIcon">
        <PickerWithIcon
          icon={arrow}
          itemValues={zones}
          selectedValue={zone}
          onValueChange={setZone}
        />
        <PickerWithIcon
          icon={arrow}
          itemValues={years.map(value => ({ value, label: value }))}
          selectedValue={year}
          onValueChange={setYear}
        />
        <PickerWithIcon
          icon={arrow}
          itemValues={zones}
          selectedValue="US/Pacific"
          enabled={false}
        />
      </Specimens>
      <Specimens name="DateTimeInput: date, time, datetime in US/Central">
        <DateTimeInput
          mode="date"
          placeholder="Select date"
          value={date}
          onChange={value => setDate(String(value))}
        />
        <DateTimeInput
          mode="time"
          value={time}
          onChange={value => setTime(String(value))}
          iconComponent={clock}
        />
        <DateTimeInput
          mode="datetime"
          timezone="US/Central"
          value={moment}
          onChange={value => setMoment(String(value))}
        />
        <DateTimeInput mode="time" value="13:45:30" disabled iconComponent={clock} />
      </Specimens>
      <Specimens name="DatePicker, 24-hour clock">
        <DatePicker
          mode="time"
          value={time.slice(0, 5)}
          onDateChange={text => setTime(`${text}:00`)}
        />
      </Specimens>
      <Specimens name="Checkbox">
        <Checkbox
          text="I have a valid commercial driver's license"
          value={isTicked}
          onValueChange={value => setTicked(value === true)}
        />
        <Checkbox text="Disabled" disabled />
      </Specimens>
      <Specimens name="Switch" row>
        <Switch aria-label="Sound" value={isOn} onValueChange={setOn} />
        <Switch aria-label="Sound" value disabled />
      </Specimens>
    </Section>
  )
}
